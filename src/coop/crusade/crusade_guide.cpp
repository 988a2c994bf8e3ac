/*
 * Plays the first-visit explanations in two parts, steps 1 to 5 over the choice of a stage and 6
 * to 11 over the road. Only the end of the second part sets the player flag, so a guide broken off
 * earlier is told again.
 */
#include "coop/crusade/crusade_guide.h"

#include "server/player_story.h"
#include "shell/game_master.h"
#include "windows/guide/guidance.h"

namespace {

constexpr const char* flag = "crusade1st";
constexpr double middleX = screenWidth / 2, middleY = screenHeight / 2, speakerY = middleY + 90;

}  // namespace

bool isCrusadeNew() { return tutorialEndCheck() && !checkPlayerFlags(flag); }

void showStageGuide(std::function<void()> onEnd) {
    const NaviPlace right = {.x = 260, .y = speakerY};
    showGuide({{"crusade1st-1", right},
               {"crusade1st-2", right},
               {"crusade1st-3", right},
               {"crusade1st-4", right},
               {"crusade1st-5",
                {.x = 280, .y = speakerY, .bubbleY = -80},
                Spotlight{80, speakerY, 3.8, 0.9, "mask_r"}}},
              std::move(onEnd));
}

void showRoadGuide() {
    // The x values follow the boxes of showCoinPanel, retries at 259 and coins at 138; whoever
    // moves those must move these.
    const Spotlight retry = {260, middleY + 145, 2.5, 1.3, "mask_r"};
    const Spotlight exchange = {135, middleY + 145, 2.5, 1.3, "mask_r"};
    const NaviPlace left = {.x = 60, .y = speakerY, .bubbleY = -25};
    const NaviPlace middle = {.x = middleX, .y = speakerY};
    showGuide({{"crusade1st-6", {.x = 60, .y = speakerY, .bubbleY = -15}},
               {"crusade1st-7", left, retry},
               {"crusade1st-8", left, retry},
               {"crusade1st-9", {.x = 280, .y = speakerY, .bubbleY = -25}, exchange},
               {"crusade1st-10", middle},
               {"crusade1st-11", middle}},
              [] {
                  // Set before the view opens anew, because the crusade asks isCrusadeNew again
                  // and would restart the guide.
                  setPlayerFlags(flag, true);
                  gameMaster().setView("mode_crusade");
              });
}
