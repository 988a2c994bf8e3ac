/*
 * Reads from the player's story value which of the two weapon lessons is running, and ends either
 * one by the same steps: flag, story value, camp tab, and guidance to that tab.
 */
#include "windows/guide/weapon_lessons.h"

#include "engine/tween.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/shields.h"
#include "ui/menu.h"
#include "ui/tap_mark.h"
#include "windows/guide/guidance.h"

namespace {

// `from` belongs to the span and `to` does not, so a lesson is over as soon as PLAYERSTORY holds
// `to`.
bool isBetween(int from, int to) { return from <= game.PLAYERSTORY && game.PLAYERSTORY < to; }

void endLesson(const char* flag, int story, const char* line) {
    setPlayerFlags(flag, true);
    setPlayerStory(story, true);
    enableFooterTab("camp");
    guideTo(footerTab("camp"), line, {.x = 250, .y = 328});  // below the notice of the change
}

}  // namespace

bool isLearningToEquip() { return isBetween(StoryStep::weapon, StoryStep::weaponOn); }

void endEquipLesson() { endLesson("weaponSet", StoryStep::weaponOn, "weaponSet-5"); }

bool isLearningToPromote() { return isBetween(StoryStep::promotion, StoryStep::promotionDone); }

void endPromotionLesson() {
    endLesson("weaponMix", StoryStep::promotionDone, "weaponMix-end");
    auto page = Group::make(gameMaster().front_ui);
    // The help picture and the tap mark are children of `page`, so removing it takes both away.
    frontRect(page, [page] { page->remove(); });
    auto help = setImage(page, "image/ui/help/mix01.png", screenWidth / 2, screenHeight / 2, 0.5);
    tweenFrom(help, {.time = 500, .ease = Ease::outBack, .y = help->y + 10, .alpha = 0.3});
    addTapMark(page, screenWidth / 2, 412);
}
