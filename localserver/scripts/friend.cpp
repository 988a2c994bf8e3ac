/*
 * Answers the client's requests about ties between players and about helpers for a fight. Ties
 * live in the follows table, where mid follows target, and are read afresh for each request, so no
 * list is kept in memory. The lists and the search turn player ids into records through one
 * routine, which gives an absent value for a player who can't be shown. Following checks the
 * limits before it writes. Thanking a helper needs the note hadHelper among the player's notes and
 * uses it up.
 */
#include "localserver/growth.h"
#include "localserver/neighbours.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

// mostFollows limits both directions: whom a player follows and who follows him.
constexpr std::size_t mostFollows = 50, mostHelpers = 20, mostNeighbours = 8;

// The values add up like bits, 1 + 2 = 3, and go to the client as plain numbers, so they must not
// be renumbered.
enum Tie { none = 0, followed = 1, follower = 2, both = 3 };

// The query needs exactly one placeholder, which gets the player's id, and must name its result
// column id.
std::vector<int> tied(Call& call, const char* query) {
    std::vector<int> players;
    for (const Value& row : call.world.state->rows(query, {call.player.id}))
        players.push_back(row["id"].whole());
    return players;
}

// Newest first, since later rows normally get higher rowids.
std::vector<int> followedBy(Call& call) {
    return tied(call, "SELECT target AS id FROM follows WHERE mid = ? ORDER BY rowid DESC");
}
std::vector<int> followersOf(Call& call) {
    return tied(call, "SELECT mid AS id FROM follows WHERE target = ? ORDER BY rowid DESC");
}

// count(*) gives a row even when nobody follows, so the result is 0 then and needs no check.
std::size_t followerCount(Call& call, int who) {
    const Value row = call.world.state->row("SELECT count(*) AS n FROM follows WHERE target = ?", {who});
    return std::size_t(row["n"].whole());
}

// Reads both lists from the database again at every call, and describe calls it once per record.
Tie tieWith(Call& call, int other) {
    std::vector<int> out = followedBy(call), in = followersOf(call);
    bool isFollowed = std::find(out.begin(), out.end(), other) != out.end();
    bool isFollower = std::find(in.begin(), in.end(), other) != in.end();
    return Tie((isFollowed ? followed : none) + (isFollower ? follower : none));
}

// Divisions round down: 5400 seconds give 1 hour and 200000 give 2 days. Below a minute the result
// would be 0, so it is raised to 1.
std::string sinceText(std::int64_t seconds) {
    if (seconds < 3600) return std::to_string(std::max<std::int64_t>(1, seconds / 60)) + "分前";
    if (seconds < 24 * 3600) return std::to_string(seconds / 3600) + "時間前";
    return std::to_string(seconds / (24 * 3600)) + "日前";
}

// The hero whom others see and may ask for help: the one of the avatar, else the first.
Value shownHero(const Own& own, const Player& player) {
    // An avatar starts with the hero's number, then a dash: "57-10001" means hero 57.
    Value hero = own.hero(wholeNumber(split(player.avatar, '-')[0]));
    std::vector<Value> heroes = own.heroes();
    return hero.isAbsent() && !heroes.empty() ? heroes[0] : hero;
}

// Gives an absent value for an unknown player and for one without a name yet. Callers must check
// isAbsent before they use the record.
Value describe(Call& call, int id) {
    auto player = findPlayer(call.world, id);
    if (!player || player->name.empty()) return {};
    Own own(call.world, id);
    Value hero = shownHero(own, *player), weapon = own.equip(hero["equip1id"].whole()),
          shown = Value::object();
    for (const char* column : {"no", "star", "lv", "color", "atk", "matk"})
        shown.set(column, weapon[column].whole());
    int helmet = hero["equip3no"].whole();
    return Value::object({{"mid", id},
                          {"name", player->name},
                          {"lv", player->lv},
                          {"power", hero["power"]},
                          {"avatar", hero["no"].text("") + "-" + std::to_string(helmet)},
                          {"weapon", shown},
                          {"login", sinceText(awayFor(call.world, *player))},
                          {"follow", int(tieWith(call, id))}});
}

// Friends, whoever else has played of late, and neighbours, the strongest first. Clients show friends before
// all others, so neighbours whom he has outgrown stay at home: they would hide those who can help.
Value helpers(Call& call) {
    // Followed players go in first, so the duplicates that add drops are the later ones.
    std::vector<int> players = followedBy(call);
    auto add = [&](const std::vector<int>& others) {
        for (int other : others)
            if (std::find(players.begin(), players.end(), other) == players.end()) players.push_back(other);
    };
    add(tied(call, R"(SELECT id FROM players WHERE id <> ?
                      ORDER BY json_extract(data, '$.lastSeen') DESC LIMIT 10)"));
    add(neighboursNear(call.world.content, call.player.lv, mostNeighbours));
    Value::Items records;
    for (int other : players)
        if (Value record = describe(call, other); !record.isAbsent()) records.push_back(record);
    // Must come before the counting below, so that the neighbours left out are the weakest. Being
    // stable, it keeps followed players ahead of others with equal power.
    std::ranges::stable_sort(records, std::ranges::greater(),
                             [](const Value& record) { return record["power"].whole(); });
    Value list = Value::list();
    std::size_t neighbours = 0;
    for (const Value& record : records) {
        // The counter moves only for neighbours, because && stops early for real players. The
        // ninth neighbour is the first to be left out, even if the player follows him.
        bool isOutgrown = isNeighbour(record["mid"].whole()) && ++neighbours > mostNeighbours;
        if (!isOutgrown && list.size() < mostHelpers) list.push(record);
    }
    return ok({{"list", list}});
}

// Counts directly in the table, so players whom describe leaves out of the lists still take up
// places.
Value withCounters(Call& call, Value reply) {
    reply.set("follow_now", followedBy(call).size());
    reply.set("follow_max", mostFollows);
    reply.set("follower_now", followerCount(call, call.player.id));
    reply.set("follower_max", mostFollows);
    return reply;
}

// Everybody here is followed already, so the tie is either followed or both, and one comparison is
// enough to sort the records into two lists.
Value followList(Call& call) {
    Value mutual = Value::list(), oneWay = Value::list();
    for (int other : followedBy(call))
        if (Value record = describe(call, other); !record.isAbsent())
            (record["follow"].whole() == both ? mutual : oneWay).push(record);
    Value reply = withCounters(call, ok({{"followex", mutual}, {"follow", oneWay}}));
    if (mutual.empty() && oneWay.empty()) reply.set("info", "nolist");
    return reply;
}

// Lists those whom the player doesn't follow back; mutual ties appear in followList instead.
Value followerList(Call& call) {
    Value list = Value::list();
    for (int other : followersOf(call))
        if (Value record = describe(call, other); !record.isAbsent() && record["follow"].whole() == follower)
            list.push(record);
    Value reply = withCounters(call, ok({{"follower", list}}));
    if (list.empty()) reply.set("info", "nolist");
    // Tells an empty list that has followers behind it from one without followers.
    if (list.empty() && !followersOf(call).empty()) reply.set("messe", "フォロワーは全員フォロー済みです");
    return reply;
}

// who becomes the follower and whom the followed. Swapping the arguments would turn the tie round.
void addFollow(Call& call, int who, int whom) {
    call.world.state->run("INSERT OR IGNORE INTO follows (mid, target) VALUES (?, ?)", {who, whom});
}

// Neighbours leave half of the places to real players.
void beFollowedBy(Call& call, int neighbour) {
    // Half of 50 is 25: with 24 followers the neighbour still joins, with 25 he stays out. Nothing
    // tells the caller which it was.
    if (followerCount(call, call.player.id) < mostFollows / 2) addFollow(call, neighbour, call.player.id);
}

Value follow(Call& call) {
    int other = call.whole("emid");
    if (other == call.player.id || !findPlayer(call.world, other)) return refuse("error");
    // Comes before the insert, so the 50th follow is accepted and the 51st refused.
    if (followedBy(call).size() >= mostFollows) return refuse("followmax");
    // Neighbours are everybody's friends.
    if (!isNeighbour(other) && followerCount(call, other) >= mostFollows)
        return refuseSaying("相手のフォロワーが上限に達しています。");
    addFollow(call, call.player.id, other);
    // A neighbour is pleased and follows back.
    if (isNeighbour(other)) beFollowedBy(call, other);
    return ok();
}

// Removes one direction only; if the other player follows back, that row stays. Without a matching
// row nothing is deleted and the answer is still ok.
Value unfollow(Call& call) {
    call.world.state->run("DELETE FROM follows WHERE mid = ? AND target = ?",
                          {call.player.id, call.whole("emid")});
    return ok();
}

Value search(Call& call) {
    int other = call.whole("searchid");
    if (other == call.player.id) return refuse("myid");
    Value record = describe(call, other);
    if (record.isAbsent()) return refuse("nolist");
    // flag repeats the tie as text, "0" to "3", beside the number inside the record.
    return ok({{"master", record}, {"flag", record["follow"].text("")}});
}

// The owner of a hero who has helped gets something for it, once for each victory.
Value thankHelper(Call& call) {
    int other = call.whole("emid");
    if (other == call.player.id || !findPlayer(call.world, other)) return refuse("error");
    // Checked after the id, so a request with a wrong id doesn't use up the note. Removing it
    // before the reward makes a second request for the same victory fail.
    if (!call.player.notes.has("hadHelper")) return refuse("error");
    call.player.notes.remove("hadHelper");
    if (isNeighbour(other)) {
        // He has enjoyed it, and follows the player from now on.
        beFollowedBy(call, other);
        return ok();
    }
    // Real players get their 200 money as a present, since they aren't the ones calling.
    // Neighbours have left above and get none.
    sendPresent(call.world, other, Value::object({{"t", "money"}, {"qty", 200}}),
                call.player.name + "さんを助けたお礼");
    return ok();
}

// Changes nothing; the client merely gets its ok.
Value playedTogether(Call&) { return ok(); }

}  // namespace

Script friends() {
    return {"friend.php",
            {
                {"coopMember", helpers},
                {"coopClear", thankHelper},
                {"matchCheck", playedTogether},
                {"followlist", followList},
                {"follower", followerList},
                {"gofollow", follow},
                {"stopfollow", unfollow},
                {"search", search},
            }};
}

}  // namespace localserver
