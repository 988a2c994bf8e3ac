// The crusade: five stages of six nodes, fights on the odd ones and chests on the even ones. What a fight
// costs in health stays lost until the player begins the stage anew. content/crusade.json describes the
// stages.
#include "localserver/battles.h"
#include "localserver/crusade.h"
#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/neighbours.h"
#include "localserver/scripts.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

// beginStage puts the boss on the node before the last, so 6 means enemies on 1 and 3, the boss on
// 5 and chests on 2, 4 and 6.
constexpr int nodesOfStage = 6;
// start opens battles under this name and report accepts only battles that bear it, so both must
// use the same one.
constexpr const char* mode = "crusade";

const Value& page(Call& call) { return call.world.content.page("crusade"); }
// Absent for 0.
const Value& stageOf(Call& call, int map) { return page(call)["stages"][map - 1]; }

// {map, no, day, bestmap, nodes, hero, cleared: {stage: day}, resets: {day, used}}
Value& runOf(Call& call) {
    // The record is made on first use, with the first stage reachable and map 0, which means that
    // no stage is under way. Callers get a reference into the player's notes, so what they set
    // there is kept.
    Value& run = call.player.notes.member("crusade");
    if (!run.has("bestmap")) run = Value::object({{"map", 0}, {"no", 1}, {"bestmap", 1}});
    return run;
}

int chancesLeft(Call& call) {
    const Value& resets = runOf(call)["resets"];
    // The count belongs to the day it was made on; on another day it is taken as 0. With 2 chances
    // and 1 used today, 1 is left, and tomorrow it is 2 again.
    int used = resets["day"].whole() == dayOf(call.world.now()) ? resets["used"].whole() : 0;
    return std::max(0, page(call)["chances"].whole() - used);
}

Value stateOf(Call& call) {
    const Value& run = runOf(call);
    return Value::object({{"map", run["map"]},
                          {"no", run["no"]},
                          {"no_max", nodesOfStage},
                          {"bestmap", run["bestmap"]},
                          {"map_max", page(call)["stages"].size()},
                          {"chance", chancesLeft(call)},
                          {"gem", page(call)["gem"]}});
}

// Nodes are keyed by their number as text. Once the last chest is open, "no" is 7 and no node
// answers to it, so callers must cope with an absent value.
const Value& currentNode(Call& call) {
    const Value& run = runOf(call);
    return run["nodes"][run["no"].text("")];
}
// The same node as currentNode, but for writing. It follows "no", so changes to a node must be
// made before "no" moves on.
Value& changeNode(Call& call) {
    Value& run = runOf(call);
    return run.member("nodes").member(run["no"].text(""));
}

// --- the stage and its nodes -----------------------------------------------------------------------------

int powerOfParty(Call& call, int owner) {
    int power = 0;
    auto player = findPlayer(call.world, owner);
    // An owner who can't be found counts as power 0.
    if (!player) return 0;
    for (const Value& hero : partyOf(*player, Own(call.world, owner), "campaign"))
        power += hero["power"].whole();
    return power;
}

// Others of about that level, players and neighbours alike.
int drawOpponent(Call& call, int level, const Value& nodes) {
    // Draws from up to 6 neighbours and up to 6 players within 4 levels, leaving out the caller
    // himself and players without a name. The draw needs at least one candidate to remain.
    constexpr std::size_t choice = 6;
    std::vector<int> players = neighboursNear(call.world.content, level, choice);
    for (const Value& row : call.world.state->rows(R"(SELECT id FROM players WHERE id <> ?
            AND abs(json_extract(data, '$.lv') - ?) <= 4 AND json_extract(data, '$.name') <> '' LIMIT 6)",
                                                   {call.player.id, level}))
        players.push_back(row["id"].whole());
    // Nobody is met twice in a stage: whoever already holds one of the nodes built so far is taken
    // out before the draw.
    std::erase_if(players, [&](int player) {
        return std::ranges::any_of(
            nodes.members(), [&](const auto& node) { return node.second["data"]["mid"].whole() == player; });
    });
    return players[std::size_t(call.world.draws.between(0, int(players.size()) - 1))];
}

// The first ones are weaker than the stage: whoever is its match gets through to the boss with some scars.
Value enemyNode(Call& call, const Value& stage, int no, const Value& nodes) {
    // For a stage of level 50, node 1 looks for opponents of about level 30 and node 3 of about
    // level 40.
    double share = no == 1 ? 0.6 : 0.8;
    int opponent = drawOpponent(call, int(share * stage["level"].num(1)), nodes);
    Value heroes = Value::list();
    for (const Value& hero :
         partyOf(*findPlayer(call.world, opponent), Own(call.world, opponent), "campaign"))
        heroes.push(Value::object({{"no", hero["no"]}, {"hp", 100}, {"energy", 0}}));
    // Node 1 takes places[0] and node 3 places[1]. The opponent is kept by number, and just his
    // heroes' health and gauge are stored with the node.
    return Value::object({{"type", "enemy"},
                          {"img", stage["places"][no / 2]},
                          {"data", Value::object({{"mid", opponent}, {"party", 1}, {"hero", heroes}})}});
}

Value bossNode(const Value& stage, int map, int no) {
    const Value& boss = stage["boss"];
    Value units = Value::object();
    // Only the first wave is stored, so the boss needs at least one. The units are keyed from "1",
    // and keepConditions and addCrusadeCondition rely on that list.
    const auto waves = readWaves(boss["waves"].text(""));
    for (const Enemy& enemy : waves[0])
        units.set(std::to_string(units.size() + 1), Value::object({{"no", enemy.no}, {"hp", 100}}));
    return Value::object({{"type", "boss"},
                          {"img", stage["den"]},
                          {"data", Value::object({{"name", boss["name"]},
                                                  {"no", no},
                                                  {"difficulty", map},
                                                  {"enemylist", units},
                                                  {"text", boss["text"]}})}});
}

// New opponents, and everybody is fresh.
void beginStage(Call& call, int map) {
    const Value& stage = stageOf(call, map);
    Value nodes = Value::object();
    // Nodes are built in rising order because enemyNode gets the ones made before it, to avoid
    // drawing the same opponent again.
    for (int no = 1; no <= nodesOfStage; no++) {
        bool isChest = no % 2 == 0, isBoss = no == nodesOfStage - 1;
        Value node = isChest  ? Value::object({{"type", "treasure"}, {"img", "chest"}})
                     : isBoss ? bossNode(stage, map, no)
                              : enemyNode(call, stage, no, nodes);
        node.set("no", no);
        node.set("state", "yet");
        nodes.set(std::to_string(no), node);
    }
    // Everything about the former stage is overwritten here, including the heroes' wounds, but
    // bestmap, cleared and resets stay as they are.
    Value& run = runOf(call);
    run.set("map", map);
    run.set("no", 1);
    run.set("day", dayOf(call.world.now()));
    run.set("nodes", nodes);
    run.set("hero", Value::object());
}

void finishNode(Call& call) {
    Value& run = runOf(call);
    // The node is marked before "no" goes up, since changeNode finds it by that number.
    changeNode(call).set("state", "end");
    run.set("no", run["no"].whole() + 1);
    // After node 6 "no" becomes 7, which marks the stage as won. The map stays set until
    // leaveCrusade puts it back to 0.
    if (run["no"].whole() <= nodesOfStage) return;
    int map = run["map"].whole();
    // Winning stage 2 opens stage 3, and winning an earlier one again lowers nothing. After the
    // last stage the number goes beyond the list, which decide guards against with the size of the
    // list.
    run.set("bestmap", std::max(run["bestmap"].whole(), map + 1));
    run.member("cleared").set(std::to_string(map), run["day"]);  // who ends it after midnight has a new one
}

// --- pages -----------------------------------------------------------------------------------------------

Value choice(Call& call) {
    Value stages = Value::object();
    for (const Value& stage : page(call)["stages"].items()) {
        // The power shown is that of the one neighbour nearest to the stage's level, as a measure;
        // the real opponents are drawn in beginStage.
        int nearest = neighboursNear(call.world.content, stage["level"].whole(), 1)[0];
        stages.set(std::to_string(stages.size() + 1),
                   Value::object({{"name", stage["name"]}, {"power", powerOfParty(call, nearest)}}));
    }
    return ok({{"state", stateOf(call)}, {"stage", stages}});
}

Value decide(Call& call) {
    const Value& run = runOf(call);
    int map = call.whole("map");
    // The stage must be in the list and already reached. A stage under way also refuses the
    // choice, so beginStage can't wipe out a run in progress.
    bool isThere = map >= 1 && map <= int(page(call)["stages"].size()) && map <= run["bestmap"].whole();
    if (!isThere || run["map"].whole()) return refuse("close");
    // The noted day is the one on which the stage was begun or begun anew, so a stage is closed
    // just for that day.
    if (run["cleared"][std::to_string(map)].whole() == dayOf(call.world.now()))
        return refuseSaying("ここの討伐は終わりました。\nまた明日お願いします。");
    beginStage(call, map);
    return ok();
}

Value map(Call& call) {
    const Value& run = runOf(call);
    const Value& heroes = run["hero"];
    // Before the first stage there are neither nodes nor heroes, and the client then gets empty
    // objects instead of missing values.
    return ok({{"state", stateOf(call)},
               {"map", run["nodes"].isObject() ? run["nodes"] : Value::object()},
               {"hero", heroes.isObject() ? heroes : Value::object()},
               {"clearMesse", stageOf(call, run["map"].whole())["clear"]}});
}

Value opponent(Call& call) {
    int owner = call.whole("enemyMid");
    auto player = findPlayer(call.world, owner);
    // Only the opponent of the current node is shown, which also refuses bosses, chests and runs
    // that are over.
    if (!player || currentNode(call)["data"]["mid"].whole() != owner) return refuse("error");
    Value heroes = Value::list();
    for (const Value& hero : partyOf(*player, Own(call.world, owner), "campaign"))
        heroes.push(lookOf(hero));
    return ok({{"power", powerOfParty(call, owner)}, {"heroes", heroes}});
}

Value openChest(Call& call) {
    const Value& run = runOf(call);
    // The chest must be the current node. finishNode then moves on from it, so a second request
    // finds another node and is refused.
    if (!run["map"].whole() || currentNode(call)["type"].text("") != "treasure") return refuse("error");
    const Value& stage = stageOf(call, run["map"].whole());
    const Value& items = stage["items"];
    // Both ends of the draw are included, hence size - 1. The list of items must not be empty.
    int item = items[call.world.draws.between(0, int(items.size()) - 1)].whole(), qty = 2;
    giveItem(call, item, qty);
    call.player.money += stage["gold"].whole();
    call.player.crusadeCoin += stage["points"].whole();
    finishNode(call);
    return ok({{"item", Value::list({Value::object({{"no", item}, {"qty", qty}})})},
               {"gold", stage["gold"]},
               {"crusadeCoin", stage["points"]}});
}

Value drops(Call& call) {
    Value list = Value::list();
    for (const Value& item : stageOf(call, call.whole("map"))["items"].items())
        list.push(Value::object({{"no", item}}));
    return ok({{"list", list}});
}

// Back to the first node. Everybody is well again, on both sides, and the chests are full.
void beginAnew(Call& call) {
    Value& run = runOf(call);
    for (int no = 1; no <= nodesOfStage; no++) {
        Value& node = run.member("nodes").member(std::to_string(no));
        node.set("state", "yet");
        // A copy, because the loops below walk over it while they write to the stored node. Chests
        // have neither list, so just their state changes.
        const Value data = node["data"];
        for (std::size_t i = 0; i < data["hero"].size(); i++) {
            Value& hero = node.member("data").member("hero").item(i);
            hero.set("hp", 100);
            hero.set("energy", 0);
        }
        // Each unit is replaced as a whole, which also drops the gauge that an earlier fight has
        // left; the opponents themselves stay the same.
        for (const auto& [place, unit] : data["enemylist"].members())
            node.member("data")
                .member("enemylist")
                .set(place, Value::object({{"no", unit["no"]}, {"hp", 100}}));
    }
    run.set("no", 1);
    run.set("day", dayOf(call.world.now()));  // the town would take away what he has just paid for
    run.set("hero", Value::object());
}

Value retry(Call& call) {
    Value& run = runOf(call);
    int today = dayOf(call.world.now()), left = chancesLeft(call);
    if (!run["map"].whole() || !left) return refuse("close");
    // Taking chances minus left plus 1 starts the count anew on another day: with 2 chances, 2
    // left gives 1 used, and 1 left gives 2 used.
    run.set("resets", Value::object({{"day", today}, {"used", page(call)["chances"].whole() - left + 1}}));
    beginAnew(call);
    return ok();
}

Value retryForGems(Call& call) {
    // The stage is checked before payGems, so that nobody pays when there is nothing to begin
    // anew. The free chances are not touched.
    if (!runOf(call)["map"].whole()) return refuse("close");
    if (!call.player.payGems(page(call)["gem"].whole())) return refuse("gem");
    beginAnew(call);
    return ok();
}

// --- fights ----------------------------------------------------------------------------------------------

bool isFightDue(Call& call) {
    // False with no stage chosen, after the last node, or while a chest waits to be opened.
    return runOf(call)["map"].whole() && runOf(call)["no"].whole() <= nodesOfStage &&
           currentNode(call)["type"].text("") != "treasure";
}

Value checkParty(Call& call) {
    if (!isFightDue(call)) return refuse("close");
    for (int hero : numbersIn(call.text("pt")))
        if (runOf(call)["hero"][std::to_string(hero)]["hp"].num(100) <= 0)
            return refuseSaying("倒れている仲間がいます。");
    return ok();
}

Value start(Call& call) {
    const Value& data = currentNode(call)["data"];
    // A boss is nobody's account: his battles are called 1.
    bool isBoss = !data.has("mid");
    // For a boss, "mid" is absent and reads as 1, so the request must name battle 1; otherwise it
    // must name the opponent's own number.
    if (!isFightDue(call) || call.whole("cid") != data["mid"].whole(1)) return refuse("error");
    const Value& stage = stageOf(call, runOf(call)["map"].whole());
    int level = stage["level"].whole();
    // The id is kept as it was sent, because report compares it with the "cid" of the result.
    Battle battle = {.mode = mode,
                     .id = call.text("cid"),
                     .level = level,
                     .background = stage["background"].text(""),
                     .music = isBoss ? "M5" : ""};
    // A boss fights with the waves from the content, while an opponent's heroes come with the
    // conditions stored in the node.
    return startBattle(call, battle,
                       isBoss ? plainWaves(stage["boss"]["waves"].text(""), level)
                              : waveOfHeroes(data["hero"].items(), level));
}

// "10001-50-100": number, health and gauge in percent.
struct Condition {
    // The parts of one fighter's result; left has the same shape as the entries under "hero", so
    // it can be stored there as it is.
    int no = 0;
    Value left;
};

std::optional<Condition> conditionIn(const Call& call, const std::string& key) {
    std::vector<int> parts = numbersIn(call.text(key));
    // Anything but exactly three numbers counts as no fighter. Values above 100 are cut:
    // "10001-50-120" gives health 50 and gauge 100.
    if (parts.size() != 3) return std::nullopt;
    return Condition{parts[0],
                     Value::object({{"hp", std::min(parts[1], 100)}, {"energy", std::min(parts[2], 100)}})};
}

// Keeps what the fight has left of both sides; true when nobody stands against the player any more.
bool keepConditions(Call& call) {
    constexpr int mostFighters = 7;  // that a line has room for
    Value& run = runOf(call);
    // Empty places in the line and heroes that the player does not own are passed over. Heroes who
    // stayed out of the fight keep their earlier condition.
    for (int i = 1; i <= mostFighters; i++)
        if (auto hero = conditionIn(call, "pt" + std::to_string(i));
            hero && !call.own.hero(hero->no).isAbsent())
            run.member("hero").set(std::to_string(hero->no), hero->left);
    Value& data = changeNode(call).member("data");
    bool isBoss = data.has("enemylist"), isBeaten = true;
    std::size_t enemies = (isBoss ? data["enemylist"] : data["hero"]).size();
    for (std::size_t i = 0; i < enemies; i++) {
        auto enemy = conditionIn(call, "en" + std::to_string(i + 1));
        Value& entry =
            isBoss ? data.member("enemylist").member(std::to_string(i + 1)) : data.member("hero").item(i);
        // Enemies must be reported from "en1" on in the stored order. One that is missing or has
        // another number ends the loop as not beaten, while the entries before it keep their new
        // values.
        if (!enemy || enemy->no != entry["no"].whole()) return false;
        entry.set("hp", enemy->left["hp"]);
        entry.set("energy", enemy->left["energy"]);
        // One enemy with health left is enough to make the result false.
        isBeaten &= enemy->left["hp"].whole() <= 0;
    }
    return isBeaten;
}

// Comes after a defeat too.
Value report(Call& call) {
    const Value& open = call.player.notes["battle"];
    // The result must belong to the battle that start opened, in both mode and id.
    if (open["mode"].text("") != mode || open["id"].text("") != call.text("cid")) return refuse("error");
    bool canBeWon = isCredible(call, mode);
    if (keepConditions(call)) {
        if (!canBeWon) return refuse("error");
        // The stage goes on to the next node before the reward is given. After a defeat the node
        // stays current, and the next attempt meets the enemies as this one left them.
        finishNode(call);
        return rewardBattle(call);
    }
    closeBattle(call);
    return ok();
}

}  // namespace

void addCrusadeCondition(Call& call, int owner, Value& sheet) {
    const Value& run = call.player.notes["crusade"];
    std::string no = sheet["no"].text("");
    // The player's own heroes are looked up in the run; for another owner, the fighters of the
    // current node are searched by number below.
    Value left = owner == call.player.id ? run["hero"][no] : Value();
    const Value& data = run["nodes"][run["no"].text("")]["data"];
    if (owner != call.player.id)
        for (const Value& enemy : (data.has("hero") ? data["hero"] : data["enemylist"]).sequence())
            if (enemy["no"].text("") == no) left = enemy;
    // Without a stored condition the sheet stays as it was.
    if (left.isAbsent()) return;
    sheet.set("hp_par", left["hp"]);
    // Boss units have no gauge before their first fight, and whole() turns that into 0.
    sheet.set("en_par", left["energy"].whole());
}

void leaveCrusade(Call& call) {
    Value& run = runOf(call);
    // A won stage is always put aside. One from an earlier day goes only when a fight is due, so a
    // chest already earned can still be opened. With map at 0, decide accepts a new choice.
    bool isCleared = run["no"].whole() > nodesOfStage, isOld = run["day"].whole() < dayOf(call.world.now());
    if (isCleared || (isOld && isFightDue(call))) run.set("map", 0);
}

Script crusade() {
    return {"main_crusade.php",
            {
                {"mapcheck", choice},
                {"mapdecide", decide},
                {"check", map},
                {"enemyData", opponent},
                {"treasure", openChest},
                {"maptrelist", drops},
                {"reset", retry},
                {"gemreset", retryForGems},
                {"startcheck", checkParty},
                {"start", start},
                {"clear", report},
            }};
}

}  // namespace localserver
