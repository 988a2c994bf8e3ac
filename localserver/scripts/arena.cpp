// Fights against other players' parties: arena, grand arena, cave and mock battle, and their replays.
#include "localserver/battles.h"
#include "localserver/neighbours.h"
#include "localserver/replays.h"
#include "localserver/scripts.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

constexpr int teams = 3;  // that a party of the grand arena is divided into

// Every third hero, beginning with this one.
std::vector<Value> teamOf(const std::vector<Value>& heroes, int team) {
    std::vector<Value> members;
    for (std::size_t i = std::size_t(team - 1); i < heroes.size(); i += teams)
        members.push_back(heroes[i]);
    return members.empty() ? heroes : members;
}

Value start(Call& call, const char* mode) {
    int opponent = call.whole("eid"), team = call.form.has("wave") ? call.whole("wave") : 0;
    auto player = findPlayer(call.world, opponent);
    if (!player || opponent == call.player.id || team < 0 || team > teams)
        return refuseSaying("対戦相手が見つかりません");
    std::vector<Value> heroes = partyOf(*player, Own(call.world, opponent), "campaign");
    if (team) heroes = teamOf(heroes, team);
    Value reply =
        startBattle(call, {.mode = mode, .id = call.text("eid"), .level = player->lv, .background = "palace"},
                    waveOfHeroes(heroes, player->lv));
    call.player.notes.member("battle").set("team", team);
    addReplay(call, opponent, reply);
    return reply;
}

// Honour is all that these fights bring.
Value win(Call& call, const char* mode) {
    if (!isCredible(call, mode)) return refuse("error");
    finishReplay(call, true);
    closeBattle(call);
    return ok({{"stamina", call.player.stamina}, {"money", call.player.money}, {"luckDrop", ""}});
}

Value lose(Call& call, const char* mode) {
    const Value& battle = call.player.notes["battle"];
    if (battle["mode"].text("") != mode || battle["id"].text("") != call.text("eid")) return refuse("error");
    int team = battle["team"].whole();
    finishReplay(call, false);
    closeBattle(call);
    // In the grand arena the next team comes, as long as there is one.
    return team ? ok({{"next", team < teams ? std::to_string(team + 1) : "lose"}}) : ok();
}

// The commands of such a fight, under the word by which clients call it.
template <const char* mode>
std::vector<Command> duels() {
    return {{"start", [](Call& call) { return start(call, mode); }},
            {"clear", [](Call& call) { return win(call, mode); }},
            {"lose", [](Call& call) { return lose(call, mode); }}};
}
constexpr char arenaDuel[] = "arena", grandArenaDuel[] = "grandArena", caveDuel[] = "cave";

// --- replays ---------------------------------------------------------------------------------------------

Value replayOf(Call& call, int id) {
    auto rows = call.world.state->rows("SELECT data FROM replays WHERE id = ?", {id});
    return rows.empty() ? Value() : Value::parse(rows[0]["data"].text(""));
}

Value watch(Call& call) {
    Value replay = replayOf(call, call.whole("id"));
    if (!replay.has("replayData")) return refuseSaying("リプレイが見つかりません");
    replay.set("logID", call.whole("id"));
    return replay;
}

// The fighters as they entered, in the client's own form.
Value keepFighters(Call& call) {
    Value replay = replayOf(call, call.whole("id"));
    if (replay["mid"].whole() != call.player.id || replay.has("replayData")) return refuse("error");
    replay.set("replayData", decodePercent(call.text("data")));  // encoded once more by its sender
    replay.set("type", call.whole("type"));
    call.world.state->run("UPDATE replays SET data = ? WHERE id = ?", {replay.dump(), call.whole("id")});
    return ok();
}

// Only guilds share replays, and nobody has founded one here.
Value share(Call&) { return "error3"; }

}  // namespace

Script arena() { return {"arena.php", duels<arenaDuel>()}; }
Script grandArena() { return {"grandArena.php", duels<grandArenaDuel>()}; }
Script cave() { return {"cave.php", duels<caveDuel>()}; }

Script mockBattle() {
    return {"mockbattle.php", {{"start", [](Call& call) { return start(call, "mock"); }}}};
}

Script arenaReplay() {
    return {"arena_replay.php", {{"get", watch}, {"set", keepFighters}, {"share", share}}};
}

}  // namespace localserver
