#include "windows/tutorial_road.h"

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
#include "windows/downloader.h"
#include "windows/story_player.h"

namespace {

constexpr int mapOpens = 1400, isOver = 10000;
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
        setPlayerStory(isOver, true);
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
    constexpr std::array steps = {0,    1000, 1100, 1200, 1300, 1400, 1500, 1600,
                                  1700, 1800, 1900, 2000, 2100, 2200, 7777};
    if (story >= isOver) return story;
    int step = *(std::ranges::upper_bound(steps, std::max(story, 0)) - 1);
    if (step != story) report("no such step of the tutorial: " + std::to_string(story));
    return step;
}

void goOn(int story) {
    switch (story) {
        case 0:
            return tell(1001, 1000, [] { sendKPI("event", category, "開始"); });
        case 1000:
            return openFight(Value::object({{"mode", "demo"}}), 1200);
        case 1100:
        case 1200:
            return tell(1002, 1300);
        case 1300:
            return openFight(Value::object({{"mode", "demo"}, {"demoCase", 2}}), 1400);
        case 1400:
        case 1500:
        case 1700:
        case 1800:
        case 1900:
        case 2100:
            return lead("mode_map");
        case 1600:
            return lead("mode_hero");
        case 2000:
            openedView.clear();
            return lead("mode_title_name");
        case 2200:
            return lead("mode_gacha");
        case 7777:
            openedView.clear();
            return finish();
        default:
            gameMaster().setView("mode_logo");
    }
}

}  // namespace

Services::TutorialShows followTutorial(bool onlyAsk) {
    int story = game.PLAYERSTORY;
    bool isShown = story >= mapOpens;
    Services::TutorialShows shows = {isShown, isShown, isShown};
    auto busy = busyVisit.lock();
    if (onlyAsk || (busy && !busy->ended() && busy == presentVisit())) return shows;
    // Whoever was sent to one of these by a failure is led back.
    const std::string& here = gameMaster().nowViewName();
    if (here == "mode_title" || here == "mode_home") openedView.clear();
    goOn(stepAt(story));
    return shows;
}
