// Battles of guilds: a beast that all wear down together, and lines of heroes that meet each other. Nobody
// has founded a guild here, so neighbours of the player's strength stand in for members and opponents.
#include "localserver/battles.h"
#include "localserver/neighbours.h"
#include "localserver/replays.h"
#include "localserver/scripts.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

// --- the beast -------------------------------------------------------------------------------------------

constexpr const char* defence = "guildDefense";

// The beast comes from the fights table by the client's cid. The mode check keeps other kinds of
// fights in that table from being started here.
Value startDefence(Call& call) {
    const Value& beast = call.world.content.table("fights")[call.whole("cid")];
    if (beast["mode"].text("") != defence) return refuseSaying("まだいけません");
    return startBattle(call, {.mode = defence,
                              .id = beast["no"].text(""),
                              .stamina = beast["stamina"].whole(),
                              .waves = beast["waves"].text(""),
                              .level = beast["lv"].whole(),
                              .rules = beast["rules"].whole(),
                              .background = beast["background"].text(""),
                              .music = "M5",
                              .drops = numbersIn(beast["drops"].text(""))});
}

// Comes after a defeat too: whoever did harm to the beast has helped.
Value reportDefence(Call& call) {
    const Value& battle = call.player.notes["battle"];
    // The report must fit the battle noted at the start, in both mode and number; a report for
    // another beast is refused and leaves the battle open.
    if (battle["mode"].text("") != defence || battle["id"].text("") != call.text("cid"))
        return refuse("error");
    // A report without fight data ends the battle with no reward and skips the credibility check.
    if (Value::parse(call.text("edata")).empty()) {
        closeBattle(call);
        return ok();
    }
    return isCredible(call, defence) ? rewardBattle(call) : refuse("error");
}

// --- lines of heroes -------------------------------------------------------------------------------------

constexpr const char* cooperation = "guildCooperation";
// Limits a whole line, not one player's share, so addHeroes can be called several times on the
// same line.
constexpr std::size_t longestLine = 10;

// {mid, no} of some players' first heroes, after those already there.
void addHeroes(Call& call, const std::vector<int>& players, std::size_t each, Value& line) {
    for (int player : players) {
        // The heroes come in the order of the player's campaign party, and the first ones are
        // taken. A party smaller than each gives what it has.
        std::vector<Value> heroes =
            partyOf(*findPlayer(call.world, player), Own(call.world, player), "campaign");
        for (std::size_t i = 0; i < std::min(each, heroes.size()) && line.size() < longestLine; i++)
            line.push(Value::object({{"mid", player}, {"no", heroes[i]["no"]}}));
    }
}

Value startCooperation(Call& call) {
    constexpr std::size_t members = 4;
    // Asks for eight: the first two join the player, and those from the fifth on are opponents, so
    // nobody stands on both sides.
    std::vector<int> near = neighboursNear(call.world.content, call.player.lv, 2 * members);
    Value own = Value::list(), enemies = Value::list();
    // The player's own heroes go in first, up to three, and the two neighbours add one each, so
    // the line has at most five.
    addHeroes(call, {call.player.id}, 3, own);
    addHeroes(call, {near.begin(), near.begin() + members / 2}, 1, own);
    addHeroes(call, {near.begin() + members, near.end()}, 1, enemies);
    // The battle's wave has the same heroes as the enemy line, but its entries also need drop and
    // gold. The drop list is empty, and the gold follows from the player's level.
    Value wave = enemies;
    for (std::size_t i = 0; i < wave.size(); i++) {
        wave.item(i).set("drop", Value::list());
        wave.item(i).set("gold", goldOf(call.player.lv));
    }
    // The waves are handed over here instead of being named by the fight's data; "1" is the first
    // and only one.
    Value reply = startBattle(
        call, {.mode = cooperation, .id = call.text("gid"), .level = call.player.lv, .background = "castle"},
        Value::object({{"1", wave}}));
    reply.set("myTeamList", own);
    reply.set("enemyTeamList", enemies);
    // Comes after both lines are set, so the replay gets a reply that includes them. The first
    // enemy's owner stands for the opposing side.
    addReplay(call, enemies[0]["mid"].whole(), reply);
    return reply;
}

Value reportCooperation(Call& call) {
    const Value& battle = call.player.notes["battle"];
    bool isWon = call.text("winlose") == "1";
    // Only a claimed victory has to be credible; a defeat needs just the right battle. Nothing is
    // finished or closed before these checks have passed.
    if (battle["mode"].text("") != cooperation || battle["id"].text("") != call.text("gid") ||
        (isWon && !isCredible(call, cooperation, "gid")))
        return refuse("error");
    finishReplay(call, isWon);
    closeBattle(call);
    // No reward is added here: stamina and money are simply reported as they stand.
    return ok({{"stamina", call.player.stamina}, {"money", call.player.money}, {"luckDrop", ""}});
}

}  // namespace

Script guildDefense() { return {"guild_defense.php", {{"start", startDefence}, {"clear", reportDefence}}}; }

Script guildCooperation() {
    return {"guild_cooperation.php", {{"start", startCooperation}, {"clear", reportCooperation}}};
}

}  // namespace localserver
