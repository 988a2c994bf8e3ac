/*
 * Answers the requests about the campaign map: which chapter to show, where the player stands,
 * what a node offers and whether a stage may be entered. Progress is read through isOpen and
 * isCleared over the content tables, while the player's notes keep his last node, the events shown
 * and whether hard stages were announced. The map request picks a chapter, walks its nodes and
 * attaches a story event that waits; advend and advclear then record how such an event ended.
 * Table order matters, because several searches take the first row that fits.
 */
#include "localserver/battles.h"
#include "localserver/campaign.h"
#include "localserver/scripts.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

// One open stage is enough to open the node; a node without stages stays closed.
bool isNodeOpen(Call& call, int node) {
    for (const Value& stage : stagesAt(call.world.content, node))
        if (isOpen(call.world.content, call.player, stage)) return true;
    return false;
}

// True while the node has a stage that the player may enter but has not won yet. Closed stages
// don't count, so a node can have nothing left now and something later.
bool isAnythingLeftAt(Call& call, int node) {
    return std::ranges::any_of(stagesAt(call.world.content, node), [&](const Value& stage) {
        return isOpen(call.world.content, call.player, stage) && !isCleared(call.player, stage["no"].whole());
    });
}

// The node whose next stage waits for its first victory, 0 when there is none in the chapter.
int nextNode(Call& call, int chapter) {
    // Rows are tried in table order and the first match wins, so the order of the stages decides
    // where the story goes on. Stages of other types are passed over.
    for (const Value& stage : call.world.content.table("stages").rows)
        if (stage["chapter"].whole() == chapter && stage["type"].whole() == normalStage &&
            isOpen(call.world.content, call.player, stage) && !isCleared(call.player, stage["no"].whole()))
            return stage["mapno"].whole();
    return 0;
}

// --- map events ------------------------------------------------------------------------------------------

// "map 110; move 100 110; adv 1105" as the client runs it: {"1": {"map": 110}, ...}.
Value stepsOf(const Value& event) {
    Value steps = Value::object();
    // "move 100 110" becomes {"move": {"s": 100, "e": 110}}, while "map 110" becomes {"map": 110}.
    // A step without a number gets 0, and numbers after the second are dropped.
    for (const std::string& text : split(event["steps"].text(""), ';')) {
        std::vector<int> numbers = numbersIn(text);
        // A step after a semicolon begins with a space, which must be skipped before the kind is
        // cut out. Each step needs at least one other character.
        std::size_t start = text.find_first_not_of(' ');
        std::string kind = text.substr(start, text.find(' ', start) - start);
        Value what = numbers.size() < 2 ? Value(numbers.empty() ? 0 : numbers[0])
                                        : Value::object({{"s", numbers[0]}, {"e", numbers[1]}});
        // Keys count from 1 in the order of the steps.
        steps.set(std::to_string(steps.size() + 1), Value::object({{kind, what}}));
    }
    return steps;
}

// The stage that a `play` or `clear` step of the event names, 0 for none.
int stageOf(const Value& event, const char* kind) {
    // The first step of that kind decides; later ones are not looked at.
    for (const Value& step : stepsOf(event).sequence())
        if (step.has(kind)) return step[kind].whole();
    return 0;
}

bool isPlayed(Call& call, const Value& event) {
    // A player whose program stops in the middle of a fight goes on with the event next time.
    int fight = stageOf(event, "play") + stageOf(event, "clear");
    // The sum stands for a single stage number, so an event may have a play step or a clear step
    // but not both. Such an event counts as played once that stage is won; others count when
    // advend has noted their number.
    return fight ? isCleared(call.player, fight) : call.player.notes["events"].has(event["no"].text(""));
}

// Gives the first event in table order whose stage is won and which is not yet played, or an
// absent value. Later events wait until the earlier ones are done.
Value pendingEvent(Call& call, int chapter) {
    if (call.player.isInTutorial()) return {};
    for (const Value& event : call.world.content.table("events").rows)
        if (event["chapter"].whole() == chapter && isCleared(call.player, event["stage"].whole()) &&
            !isPlayed(call, event))
            return event;
    return {};
}

Value eventEnded(Call& call) {
    const Value& event = call.world.content.table("events")[call.whole("adv")];
    if (event.isAbsent()) return ok();
    call.player.notes.member("events").set(event["no"].text(""), 1);
    // With several move steps the last one decides where he stands, since each overwrites the node
    // before it.
    for (const Value& step : stepsOf(event).sequence())
        if (step.has("move")) call.player.notes.set("node", step["move"]["e"]);  // he stays where it led him
    return ok();
}

// Only an event that waits for this player can clear a stage.
Value clearByEvent(Call& call) {
    const Value& event = call.world.content.table("events")[call.whole("advid")];
    int stage = call.whole("cno");
    // The default -1 keeps an absent event from matching: with nothing pending, -1 is compared
    // with the number of the event asked for.
    bool isOffered = pendingEvent(call, event["chapter"].whole())["no"].whole(-1) == event["no"].whole();
    if (!isOffered || stageOf(event, "clear") != stage) return refuse("error");
    clearStage(call, call.world.content.table("stages")[stage], 3);
    return ok();
}

// --- the map ---------------------------------------------------------------------------------------------

Value describeNode(Call& call, const Value& node) {
    std::vector<Value> stages = stagesAt(call.world.content, node["no"].whole());
    // The first stage alone decides what kind of node this is, here and for "hard" below, so
    // stages of different kinds at one node depend on their order.
    bool isSingle = !stages.empty() && stages[0]["type"].whole() == singleStage;
    Value position = Value::object({{"x", node["x"]}, {"y", node["y"]}});
    return Value::object({{"no", node["no"]},
                          {"screen", node["screen"]},
                          {"position", position.dump()},
                          {"img", node["img"]},
                          {"type", isSingle ? singleStage : 0},
                          {"flag", isSingle && isSpent(call, stages[0]) ? -1 : 0},
                          {"open", isNodeOpen(call, node["no"].whole()) ? 1 : 0},
                          {"hard", !stages.empty() && stages[0]["type"].whole() == hardStage ? 1 : 0},
                          {"name", node["name"]},
                          {"charImg", node["charImg"]},
                          {"tips", node["tips"]}});
}

// Numbers the chapter's pictures from 1, so "a b" gives {"1": {"img": "a"}, "2": {"img": "b"}}.
Value screensOf(const Value& chapter) {
    Value screens = Value::object();
    for (const std::string& name : split(chapter["screens"].text(""), ' '))
        screens.set(std::to_string(screens.size() + 1), Value::object({{"img", name}}));
    return screens;
}

int chapterAsked(Call& call, int last) {
    if (call.player.isInTutorial()) return 1;
    // A number outside 1 to last counts as no choice, and the chapter is then found from the
    // player's progress.
    int asked = call.whole("cno");
    if (asked >= 1 && asked <= last) return asked;
    // Where the player fought last, unless a new chapter waits.
    int there = call.world.content.table("nodes")[call.player.notes["node"].whole()]["chapter"].whole(1);
    // He stays in his chapter while it has a stage to win, or when the last chapter has none
    // either. If he fought in chapter 2, has won all there and chapter 3 has an open stage, he is
    // taken to 3.
    return nextNode(call, there) || !nextNode(call, last) ? there : last;
}

// Tells once that hard stages have opened.
bool isHardNews(Call& call, int chapter) {
    // Answering true also notes that the player was told, so a second call gives false. Call it
    // just once for a reply that is really sent.
    bool isNews = !call.player.isInTutorial() && chapter == 1 && !call.player.notes.has("hardTold");
    const Value& first = call.world.content.table("stages")[111];
    if (!isNews || !isOpen(call.world.content, call.player, first)) return false;
    call.player.notes.set("hardTold", 1);
    return true;
}

Value map(Call& call) {
    const Content& content = call.world.content;
    int last = lastChapter(content, call.player), no = chapterAsked(call, last);
    const Value& chapter = content.table("chapters")[no];
    Value nodes = Value::list();
    // In a chapter that he comes back to, the player stands as far as its main road has led him. Whoever has
    // just opened a place, or has nothing left to win where he fought last, has gone on to where the story
    // waits, also when that lies beyond the edge of the screen.
    int next = nextNode(call, no), furthest = 0, standing = call.player.notes["node"].whole();
    for (const Value& node : content.table("nodes").rows) {
        if (node["chapter"].whole() != no) continue;
        Value place = describeNode(call, node);
        bool isOnRoad =
            place["open"].whole() && !place["hard"].whole() && place["type"].whole() != singleStage;
        int number = node["no"].whole();
        // Here furthest still holds the road node before this one. With nodes 100, 110 and 120, a
        // player at 110 whose next is 120 moves on, because standing equals furthest when 120 is
        // reached. Updating furthest earlier would break this.
        if (number == next && !call.player.isInTutorial() &&
            (standing == furthest || !isAnythingLeftAt(call, standing)))
            standing = next;
        // The first node of the chapter is taken even when it is closed or off the road, so that
        // furthest has a place to name. After that only open nodes on the main road move it.
        if (!furthest || isOnRoad) furthest = number;
        nodes.push(place);
    }
    // Must come after the loop, which may have moved the player. If he stands in another chapter,
    // the reply shows him at furthest instead.
    bool isHere = content.table("nodes")[standing]["chapter"].whole() == no;
    Value screens = screensOf(chapter);
    Value reply =
        ok({{"chap", Value::object({{"no", no}, {"name", chapter["name"]}, {"img", screens.dump()}})},
            {"screen", screens.size()},
            {"map", nodes},
            {"orePos", isHere ? standing : furthest},
            {"newChapNo", last},
            {"nextPos", next ? std::to_string(next) : ""},
            {"hard1st", isHardNews(call, no) ? 1 : 0}});
    // The steps travel as JSON text inside the reply, as the screens and node positions do, and
    // not as nested objects.
    if (Value event = pendingEvent(call, no); !event.isAbsent())
        reply.set("adv", Value::object({{"id", event["no"]},
                                        {"no", event["no"]},
                                        {"campno", no},
                                        {"timing", "mapInit"},
                                        {"mapno", 0},
                                        {"data", stepsOf(event).dump()}}));
    return reply;
}

// --- stages ----------------------------------------------------------------------------------------------

Value stageList(Call& call) {
    const Value& node = call.world.content.table("nodes")[call.whole("no")];
    Value list = Value::object();
    for (const Value& stage : stagesAt(call.world.content, node["no"].whole())) {
        bool isStageOpen = isOpen(call.world.content, call.player, stage);
        // A closed sub quest is hidden altogether, while other closed stages are listed with hint
        // 1.
        if (stage["type"].whole() == subQuest && !isStageOpen) continue;
        list.set(stage["no"].text(""),
                 Value::object({{"no", stage["no"]},
                                {"name", stage["name"]},
                                {"type", stage["type"]},
                                {"star", starsOf(call.player, stage["no"].whole())},
                                {"stamina", stage["stamina"]},
                                {"hint", isStageOpen ? 0 : 1},
                                {"messe", isSpent(call, stage) ? "あの日のことは、もう終わりました" : ""}}));
    }
    // Refuses with bare text instead of the usual reply object, both for a node without stages to
    // show and for one that is closed.
    if (list.empty() || !isNodeOpen(call, node["no"].whole())) return "no open";
    return ok({{"name", node["name"]}, {"list", list}});
}

// Shows a stage before the fight: its cost, enemies and drops. It must exist, be open and not be
// spent; the same message answers all three refusals.
Value prepare(Call& call) {
    const Value& stage = call.world.content.table("stages")[call.whole("cid")];
    if (stage.isAbsent() || !isOpen(call.world.content, call.player, stage) || isSpent(call, stage))
        return refuseSaying("まだいけません");
    return ok({{"no", stage["no"]},
               {"name", stage["name"]},
               {"stamina", stage["stamina"]},
               {"raidcnt", call.own.qty(skipTicket)},
               {"type", stage["type"]},
               {"star", starsOf(call.player, stage["no"].whole())},
               {"enemy", describeEnemies(stage["waves"].text(""))},
               {"drop", describeDrops(numbersIn(stage["drops"].text("")))}});
}

// Asks whether the stage exists and is open, but unlike prepare does not look at whether it is
// spent.
Value openCheck(Call& call) {
    const Value& stage = call.world.content.table("stages")[call.whole("cid")];
    bool isThere = !stage.isAbsent() && isOpen(call.world.content, call.player, stage);
    return isThere ? ok() : refuseSaying("まだいけません");
}

}  // namespace

Script mainCampaign() {
    return {"main_campaign.php",
            {
                {"map", map},
                {"info", stageList},
                {"prepare", prepare},
                {"opencheck", openCheck},
                {"advend", eventEnded},
                {"advclear", clearByEvent},
            }};
}

}  // namespace localserver
