#include "windows/guide/tutorial_road.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "server/player_story.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/outside.h"
#include "shell/view.h"
#include "ui/unlock_toast.h"
#include "windows/download/downloader.h"
#include "windows/story/story_player.h"

namespace {

constexpr const char* category = "チュートリアル";

// Where the tutorial led last. From there the player is shown to other screens, and may stay in them.
std::string openedView;
// The visit in which a story is told or files are fetched: nothing else leads the player on.
std::weak_ptr<Visit> busyVisit;

std::shared_ptr<Visit> presentVisit() { return gameMaster().nowView()->visit; }

void lead(const std::string& view) {
    if (openedView != view && gameMaster().setView(view)) openedView = view;
}

// The fight counts as fought once it opens, so that nobody has to sit through it twice.
void openFight(const Value& post, int storyAfterwards) {
    if (gameMaster().setView("mode_battle", post)) setPlayerStory(storyAfterwards, true);
}

void tell(int scene, int storyAfterwards, std::function<void()> onHeard = {}) {
    auto visit = presentVisit();
    busyVisit = visit;
    Value row = checkExistADV({.no = scene}, true);
    if (!row.isAbsent()) {
        gameMaster().bgm->stop(1);
        gameMaster().bgm->free();
    }
    readCheckADV(row, [=] {
        callIf(onHeard);
        setPlayerStory(storyAfterwards, true, [visit] {
            busyVisit.reset();
            if (!visit->ended()) checkTutorial();
        });
    });
}

void finish() {
    auto visit = presentVisit();
    busyVisit = visit;
    auto goHome = [visit] {
        setPlayerStory(StoryStep::over, true);
        makeRareShopView("tutorial");
        sendKPI("event", category, "突破");
        gameMaster().nowLoading->playFunc();
        after(1000, visit, [] {
            gameMaster().nowLoading->stopFunc();
            gameMaster().setView("mode_home");
        });
    };
    downloadWithMusic({5, 6, 8}, goHome, false);
}

// A value between two steps counts as the one before it, so that nobody is shut out.
int stepAt(int story) {
    using namespace StoryStep;
    constexpr std::array steps = {opening,       firstFight, firstFightSeen, firstFightTold, secondFight,
                                  map,           firstGacha, weapon,         weaponOn,       promotion,
                                  promotionDone, name,       named,          secondGacha,    lastDownload};
    if (story >= over) return story;
    int step = *(std::ranges::upper_bound(steps, std::max(story, 0)) - 1);
    if (step != story) report("no such step of the tutorial: " + std::to_string(story));
    return step;
}

void goOn(int story) {
    constexpr int beforeFight = 1001, afterFight = 1002;  // scenes
    switch (story) {
        case StoryStep::opening:
            return tell(beforeFight, StoryStep::firstFight, [] { sendKPI("event", category, "開始"); });
        case StoryStep::firstFight:
            return openFight(Value::object({{"mode", "demo"}}), StoryStep::firstFightTold);
        case StoryStep::firstFightSeen:
        case StoryStep::firstFightTold:
            return tell(afterFight, StoryStep::secondFight);
        case StoryStep::secondFight:
            return openFight(Value::object({{"mode", "demo"}, {"demoCase", 2}}), StoryStep::map);
        case StoryStep::map:
        case StoryStep::firstGacha:
        case StoryStep::weaponOn:
        case StoryStep::promotion:
        case StoryStep::promotionDone:
        case StoryStep::named:
            return lead("mode_map");
        case StoryStep::weapon:
            return lead("mode_hero");
        case StoryStep::name:
            openedView.clear();
            return lead("mode_title_name");
        case StoryStep::secondGacha:
            return lead("mode_gacha");
        case StoryStep::lastDownload:
            openedView.clear();
            return finish();
        default:
            gameMaster().setView("mode_logo");
    }
}

}  // namespace

Services::TutorialShows followTutorial(bool onlyAsk) {
    int story = game.PLAYERSTORY;
    bool isShown = story >= StoryStep::map;
    Services::TutorialShows shows = {isShown, isShown, isShown};
    auto busy = busyVisit.lock();
    if (onlyAsk || (busy && !busy->ended() && busy == presentVisit())) return shows;
    // Whoever was sent to one of these by a failure is led back.
    const std::string& here = gameMaster().nowViewName();
    if (here == "mode_title" || here == "mode_home") openedView.clear();
    goOn(stepAt(story));
    return shows;
}
