/*
 * Plays ten lines of a guided tour, in the order of the table. An entry names its text and where
 * the speaker stands; four of them also have a spotlight on a part of the town. The speaker moves
 * aside for those, so that the lit place stays free.
 */
#include "home/town_guide.h"

#include "server/player_story.h"
#include "shell/game_master.h"
#include "windows/guide/guidance.h"

namespace {

constexpr double middleX = 160, middleY = 240;
constexpr NaviPlace inTheMiddle = {.x = middleX, .y = middleY + 58};

}  // namespace

void showTownGuide() {
    // The lights for shop and guild are set from the middle of the screen, the inn's from its top.
    const Spotlight shop = {95, middleY + 45, 2.8, 3.8, "mask_r"};
    const Spotlight guild = {250, middleY - 60, 2.8, 3.5, "mask_r"};
    const Spotlight inn = {100, 130, 2.8, 2.5, "mask_r"};
    const NaviPlace besideGuild = {.x = 50, .y = middleY + 58};
    constexpr double underShop = middleY + 120;
    showGuide({{"kingdom1st-1", inTheMiddle},
               {"kingdom1st-2", inTheMiddle},
               {"kingdom1st-3", inTheMiddle},
               {"kingdom1st-4", {.x = 270, .y = underShop}, shop},
               {"kingdom1st-5", besideGuild, guild},
               {"kingdom1st-6", besideGuild, guild},
               {"kingdom1st-7", {.y = underShop}, inn},
               {"kingdom1st-8", inTheMiddle},
               {"kingdom1st-9", inTheMiddle},
               {"kingdom1st-10", inTheMiddle}},
              [] {
                  // The flag is set before the view opens, so the new town already finds it.
                  setPlayerFlags("kingdom1st", true);
                  gameMaster().setView("mode_kingdom");
              });
}
