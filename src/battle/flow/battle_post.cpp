/*
 * Knows the kinds of battle and turns the post that opens one into a BattlePost. of() finds the
 * mode by its name and reads the rest with defaults; startRequest() later fills the mode's
 * template with the player and the post's values. An unknown name gives a null `mode`.
 * isAgainstPlayers() copes with that, but startRequest() reads through it, so a caller has to
 * check `mode` first.
 */
#include "battle/flow/battle_post.h"

#include "engine/strings.h"
#include "shell/game_state.h"

namespace {

// Templates for startRequest(): pairs as name@value, joined by &, with the names in braces
// replaced there.
const std::string byStage = "t@start&mid@{AID}&cid@{cid}";
constexpr const char* replays = "arena_replay.php";
const std::string byEnemy = "t@start&mid@{AID}&eid@{cid}";

// Heroes of two players, who decide for themselves. Both can watch the fight again.
BattleMode against(const char* name, const char* script, const std::string& start,
                   bool tintsEnemyHeroes = false) {
    return {.name = name,
            .script = script,
            .start = start,
            .replayScript = replays,
            .isOneWave = true,
            .isAutoOn = true,
            .isAutoLocked = true,
            .stagesEnemySpecials = true,
            .tintsEnemyHeroes = tintsEnemyHeroes,
            .hasSpeed = false,
            .hasPause = false,
            .isRecorded = true};
}

// Works on its own copy, so a mode can be built by against() and then changed in the table.
BattleMode unpaid(BattleMode mode) {
    mode.isPaid = false;
    return mode;
}

// The same, which nobody keeps.
BattleMode unrecorded(BattleMode mode) {
    mode.hasPause = true;
    mode.isRecorded = false;
    return unpaid(std::move(mode));
}

// Built once at the first call and never changed afterwards, so the pointers that battleMode()
// hands out stay valid.
const std::vector<BattleMode>& modes() {
    static const std::vector<BattleMode> all = {
        {.name = "campaign", .script = "proc_campaign.php", .start = byStage, .tintsEnemyHeroes = true},
        {.name = "crusade", .script = "main_crusade.php", .start = byStage, .tintsEnemyHeroes = true},
        {.name = "challenge", .script = "tacticstraining.php", .start = byStage},
        {.name = "trial", .script = "trial.php", .start = byStage, .tintsEnemyHeroes = true},
        {.name = "timeRift", .script = "timeRift.php", .start = byStage, .tintsEnemyHeroes = true},
        {.name = "ordeal", .script = "ordeal.php", .start = byStage, .tintsEnemyHeroes = true},
        {.name = "guildDefense",
         .script = "guild_defense.php",
         .start = byStage,
         .isOneWave = true,
         .isAutoOn = true,
         .hasSpeed = false},
        {.name = "demo", .isAutoLocked = true, .hasSpeed = false, .hasPause = false},
        unpaid(against("arena", "arena.php", byEnemy)),
        against("grandArena", "grandArena.php", byEnemy + "&wave@{wave}"),
        unpaid(against("cave", "cave.php", byEnemy, true)),
        against("guildCooperation", "guild_cooperation.php",
                "t@start&mid@{AID}&gid@{cid}&did@{did}&teamNo@{line}&egid@{eid}&eteamNo@{line}", true),
        unrecorded(against("mock", "mockbattle.php", byEnemy)),
        unrecorded(against("arena_replay", replays, "t@get&mid@{AID}&id@{replayID}")),
    };
    return all;
}

// An empty record is none; an older one names only the hero's text.
Value helperOf(Value record) {
    // A record with "chara" 12 and no "no" gets "no" 12, so that readers need to know one form
    // only.
    if (!record.isObject() || record.empty()) return {};
    if (!record.has("no")) record.set("no", record["chara"].whole());
    return record;
}

}  // namespace

const BattleMode* battleMode(const std::string& name) {
    for (const BattleMode& mode : modes())
        if (mode.name == name) return &mode;
    return nullptr;
}

BattlePost BattlePost::of(const Value& post) {
    BattlePost read;
    // The name is kept apart from the mode found, because `party` falls back to it below even when
    // no mode has that name.
    std::string mode = post["mode"].text("campaign");
    read.mode = battleMode(mode);
    read.post = post;
    read.cid = post["cid"].text("1");
    if (post.has("endScene")) {
        read.endScene = post["endScene"].text("");
        if (post["endScenePost"].isObject()) read.endScenePost = post["endScenePost"];
    }
    read.helper = helperOf(post["mercenary"]);
    read.party = post["referencePt"].text(mode);
    read.demoCase = post["demoCase"].whole();
    read.isTogether = post["multi"].isGiven();
    read.isHost = read.isTogether && post["multiHost"].isGiven();
    // It may come from another player.
    bool isKnown = read.mode && (read.mode->name == "ordeal" || read.mode->name == "timeRift") &&
                   read.cid.find_first_not_of("0123456789.") == std::string::npos;
    // A shared battle is accepted in these two modes only, and with a `cid` of digits and dots,
    // since it goes into the request unchanged: "3.2" passes, "3&no" doesn't. Otherwise `mode`
    // becomes null, as for an unknown name.
    if (read.isTogether && !isKnown) read.mode = nullptr;
    return read;
}

// Narrower than what against() builds: "guildCooperation" and "arena_replay" are not counted here.
bool BattlePost::isAgainstPlayers() const {
    for (const char* name : {"arena", "grandArena", "mock", "cave"})
        if (mode && mode->name == name) return true;
    return false;
}

std::string BattlePost::startRequest() const {
    std::string request = mode->start;
    replaceAll(request, "{AID}", std::to_string(game.AID));
    replaceAll(request, "{cid}", cid);
    // Only "guildCooperation" has these in its template; elsewhere nothing is found and the
    // request stays as it is. "{line}" stands there twice, for both teams, and a value missing
    // from the post leaves its place empty.
    for (const char* member : {"did", "line", "eid"})
        replaceAll(request, "{" + std::string(member) + "}", post[member].text(""));
    replaceAll(request, "{wave}", post["wave"].text("1"));
    replaceAll(request, "{replayID}", post["replayID"].text("0"));
    if (!isTogether) return request;
    request += "&multi@true";
    // For AID 7, cid 3, stagetype 1 and diff 2 a host sends
    // "t@start&mid@7&cid@3&multi@true&type@1&no@3&diff@2".
    if (mode->name == "ordeal")
        request += "&type@" + std::to_string(post["stagetype"].whole()) + "&no@" + cid + "&diff@" +
                   std::to_string(post["diff"].whole());
    // Who joins another's battle adds his own AID once more; the host's request ends before that.
    return isHost ? request : request + "&cliant@" + std::to_string(game.AID);
}
