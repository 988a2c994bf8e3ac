/*
 * Builds a page's layers on entry and deletes them on leaving; `open` runs last and `leave` first,
 * so both find the layers in place.
 */
#include "ui/main_screen.h"

#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "ui/menu.h"

void MainScreen::init(const Value& post) {
    // Set before `makeMenu`, which replaces an empty tab with "home".
    game.BUTTONCASE = frame_.tab;
    makeMenu(*this);
    gameGroup = Group::make(gm.camera);
    for (Ref<Group>* layer : {&bgGroup, &listGroup, &windowGroup})
        *layer = Group::make(gameGroup);
    if (!frame_.ground.empty()) setImage(bgGroup, frame_.ground, screenWidth / 2, screenHeight / 2, 0.5);
    showFooterBG(bgGroup);
    if (!frame_.music.empty()) checkBGM(frame_.music, frame_.musicFade);
    open(post);
}

void MainScreen::final() {
    leave();
    del(gameGroup);
}
