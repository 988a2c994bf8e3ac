/*
 * Decides which of two databases holds a player and fills the second one only on demand.
 * Neighbours lie in world.neighbours, other accounts in world.state; homeOf writes a neighbour's
 * record, heroes and gear from his table row when he is first asked for, and findPlayer goes
 * through it. Idle time and nearness in level come straight from the table, so asking for them
 * settles nobody.
 */
#include "localserver/neighbours.h"

#include "localserver/form.h"
#include "localserver/own.h"
#include "localserver/sheets.h"

namespace localserver {

namespace {

void settle(World& world, const Value& row) {
    Player player;
    player.id = row["no"].whole();
    player.name = row["name"].text("");
    player.lv = row["lv"].whole();
    // Must come before Own, whose constructor calls homeOf: with no record there, he would be
    // settled again without end.
    player.save(*world.neighbours);  // from here on he is known
    Own own(world, player.id);
    std::string heroes;
    for (const std::string& written : split(row["party"].text(""), ' ')) {
        Outfit outfit = readOutfit(written);
        outfit.lv = player.lv;
        outfit.promotions = row["promotions"].whole();
        outfit.evolutions = row["evolutions"].whole();
        own.bring(outfit.no, outfit.lv, piecesOf(world.content, outfit));
        heroes += (heroes.empty() ? "" : ",") + std::to_string(outfit.no);
    }
    Value first = own.hero(wholeNumber(split(heroes, ',')[0]));
    player.avatar = first["no"].text("") + "-" + first["equip3no"].text("");
    player.notes.member("parties").set("campaign", heroes);
    player.save(*world.neighbours);
}

}  // namespace

// A neighbour's number without a table row still gives this database, where findPlayer then finds
// nobody.
Database& homeOf(World& world, int player) {
    if (!isNeighbour(player)) return *world.state;
    if (!Player::load(*world.neighbours, player))
        if (const Value& row = world.content.table("players")[player]; !row.isAbsent()) settle(world, row);
    return *world.neighbours;
}

std::optional<Player> findPlayer(World& world, int id) { return Player::load(homeOf(world, id), id); }

std::int64_t awayFor(World& world, const Player& player) {
    constexpr int minute = 60;
    if (isNeighbour(player.id)) return world.content.table("players")[player.id]["idle"].whole() * minute;
    return world.now() - player.lastSeen;
}

std::vector<int> neighboursNear(const Content& content, int level, std::size_t most) {
    // Pairs sort by distance and then by number, so the lower number wins a tie. For level 20,
    // neighbours of levels 18, 21 and 25 come as 21, 18, 25.
    std::vector<std::pair<int, int>> found;  // distance, number
    for (const Value& row : content.table("players").rows)
        found.emplace_back(std::abs(row["lv"].whole() - level), row["no"].whole());
    std::sort(found.begin(), found.end());
    std::vector<int> players;
    for (std::size_t i = 0; i < std::min(most, found.size()); i++)
        players.push_back(found[i].second);
    return players;
}

}  // namespace localserver
