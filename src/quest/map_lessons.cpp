/*
 * Chooses at most one lesson from the player's story step, his flags and the places that come
 * next. The checks run from top to bottom and the first that fits returns, so their order matters.
 * The hint is hidden before them and returns at once only when none fits.
 */
#include "quest/map_lessons.h"

#include "quest/mascot_change.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/shields.h"
#include "ui/menu.h"
#include "windows/guide/guidance.h"

#include <algorithm>

namespace {

// The step is stored first, so that checkTutorial runs with the new one in place.
void raiseStory(int story) {
    setPlayerStory(story, true);
    checkTutorial();
}

// The last line stays until a tap.
void endByTap(std::function<void()> action) {
    auto end = [action = std::move(action)] {
        deleteTutoInfo();
        action();
    };
    frontRect(gameMaster().front_ui, end, 120);
}

void pointAtTab(const std::string& name) { makeTutoPointCiecle(footerTab(name)); }

}  // namespace

void teachOnMap(const std::vector<int>& next, const Ref<Group>& hint) {
    int story = game.PLAYERSTORY;
    auto isNext = [&](int node) { return std::ranges::count(next, node) > 0; };
    hint->visible = false;  // its guide would be there twice
    if (story == StoryStep::named)
        return makeNaviADV("map1-7_2", 2, [] { endByTap([] { raiseStory(StoryStep::secondGacha); }); });
    if (story < StoryStep::weapon && !checkPlayerFlags("weaponSet") && isNext(30)) {
        // Step and tab are set before the guide speaks, so a talk that is broken off does not
        // leave the tab shut.
        setPlayerStory(StoryStep::firstGacha, true);
        enableFooterTab("gacha");
        return changeMascot([] { makeNaviADV("map1-2", 4, [] { pointAtTab("gacha"); }); });
    }
    if (story < StoryStep::promotionDone && !checkPlayerFlags("weaponMix") && isNext(40)) {
        setPlayerStory(StoryStep::promotion, true);
        enableFooterTab("party");
        return makeNaviADV("weaponMixADV", 2, [] { pointAtTab("party"); });
    }
    auto showHint = [hint] { hint->visible = true; };
    // Here the hint comes back only with the tap that ends the talk.
    if (isNext(50)) return makeNaviADV("map1-4", 3, [=] { endByTap(showHint); });
    if (isNext(100)) return makeNaviADV("map1-7", 2, [] { endByTap([] { raiseStory(StoryStep::name); }); });
    showHint();
}
