/*
 * Plays the steps the server sent for the map, one after another, beneath a cover that holds the
 * player's touches. MapEvent::of checks and unpacks a record, and runMapEvent starts a run. From
 * then on next() takes one step at a time and goes on after a short breath, hands its continuation
 * to a walk or a story, or leaves the chain for a fight or the end.
 */
#include "quest/map_event.h"

#include "engine/clock.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/leaving.h"
#include "shell/now_loading.h"
#include "shell/shields.h"
#include "ui/menu.h"
#include "windows/story/story_player.h"

namespace {

constexpr double breath = 50, fading = 300;

// Nobody owns a run. It lives through the shared pointers in its pending handlers, so each handler
// that continues it must capture self and not a bare this.
class EventRun : public std::enable_shared_from_this<EventRun> {
public:
    EventRun(MainScreen& screen, ChapterMap& map, MapEvent event, std::function<void(int)> tap,
             std::function<void()> onEnd)
        : screen_(screen),
          map_(map),
          event_(std::move(event)),
          tap_(std::move(tap)),
          onEnd_(std::move(onEnd)) {}

    void begin();

private:
    void next();
    void goOn();
    void fight(const Value& stage);
    void clear(const Value& stage);
    void end();

    MainScreen& screen_;
    ChapterMap& map_;
    const MapEvent event_;
    const std::function<void(int)> tap_;
    const std::function<void()> onEnd_;
    Ref<Rectangle> cover_;
    std::size_t step_ = 0;
};

// The server hears of the event at the start, because a run that turns into a fight does not come
// to end().
void EventRun::begin() {
    // Nobody waits for the answer, but without a listener a lost post would not be repeated.
    getDBdata(scriptURL("main_campaign.php"), command("advend", {{"adv", event_.no}}),
              [](const ReplyEvent&) {});
    fadeMenu(0, fading);
    cover_ = addShield(screen_.gm.window_ui);  // over the footer, too
    next();
}

// The timer also keeps steps without a wait of their own from calling next() ever deeper within
// itself.
void EventRun::goOn() {
    after(breath, screen_.visit, [self = shared_from_this()] { self->next(); });
}

// Steps {map: 3}, {move: {s: 3, e: 4}}, {adv: 7}: place 3 opens, the figure is put at 3 and walks
// to 4, story 7 is read, then step_ equals the size and the run ends. An empty list ends at once,
// and so does a step with none of the known keys, whatever follows it.
void EventRun::next() {
    if (step_ == event_.steps.size()) return end();
    const Value& step = event_.steps[step_++];
    auto then = [self = shared_from_this()] { self->goOn(); };
    if (step.has("map")) {
        map_.open(step["map"].whole());
    } else if (step.has("camp")) {
        // Nothing here; the server has done its part.
    } else if (step.has("move")) {
        map_.putFigure(step["move"]["s"].whole());
        return map_.walkTo(step["move"]["e"].whole(), 700, then);
    } else if (step.has("adv")) {
        return readCheckADV(checkExistADV({.no = step["adv"].whole()}), then);
    } else if (step.has("start")) {
        // The tap is not waited for; the next step follows after the usual breath.
        tap_(step["start"].whole());
    } else if (step.has("play")) {
        return fight(step["play"]);
    } else if (step.has("clear")) {
        return clear(step["clear"]);
    } else {
        return end();
    }
    goOn();
}

void EventRun::fight(const Value& stage) {
    screen_.gm.nowLoading->playFunc();
    fadeMenu(1, fading);
    // The way into battle passes by end(), so onEnd_ is not called.
    after(250, screen_.visit, [self = shared_from_this(), stage] {
        GameMaster& gm = self->screen_.gm;
        gm.nowLoading->stopFunc();
        removeMenu();
        gm.setView("mode_battle",
                   Value::object({{"mode", "campaign"},
                                  {"cid", stage},
                                  {"endScene", "mode_map"},
                                  {"endScenePost", Value::object()}}),
                   "slash");
    });
}

void EventRun::clear(const Value& stage) {
    fadeMenu(1, fading);
    // Success leads to end() and not to goOn(), so steps after a "clear" are not played. Refusal
    // or giving up leads home without onEnd_.
    auto done = [self = shared_from_this()](const Value&) { self->end(); };
    auto goHome = [] { leaveFor("mode_home"); };
    screen_.ask("main_campaign.php", command("advclear", {{"cno", stage}, {"advid", event_.id}}), done,
                {.onRefusal = [goHome](const Value&) { goHome(); }, .onGiveUp = goHome});
}

void EventRun::end() {
    fadeMenu(1, fading);
    // The cover goes first, so that whatever onEnd_ starts can be touched.
    del(cover_);
    onEnd_();
}

}  // namespace

std::optional<MapEvent> MapEvent::of(const Value& record, int chapter) {
    // The event may be the record itself or lie within it under "1".
    const Value& event = record.has("1") ? record["1"] : record;
    std::string timing = event["timing"].text("");
    bool isKnown = timing == "mapInit" || timing == "mapSelect";
    if (event["no"].whole() <= 0 || event["campno"].whole() != chapter || !event.has("data") || !isKnown)
        return {};
    // A "mapSelect" event with mapno 12 waits for a tap on place 12, while "mapInit" gives 0. The
    // steps come as text inside the record and need a parse of their own.
    return MapEvent{.no = event["no"].whole(),
                    .id = event["id"].whole(),
                    .node = timing == "mapSelect" ? event["mapno"].whole() : 0,
                    .steps = Value::parse(event["data"].text("")).sequence()};
}

void runMapEvent(MainScreen& screen, ChapterMap& map, MapEvent event, std::function<void(int node)> tap,
                 std::function<void()> onEnd) {
    std::make_shared<EventRun>(screen, map, std::move(event), std::move(tap), std::move(onEnd))->begin();
}
