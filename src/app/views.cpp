/*
 * Ties the names of modes to the functions that make their screens, so that a view can be asked
 * for by a string, as RunningGame does with "mode_logo". The makers are declared here without
 * headers, and a missing definition shows up only when the program is linked. The settings and the
 * device must be ready before the registration, since both decide how much of the list is entered.
 */
#include "app/views.h"

#include "engine/device.h"
#include "shell/setting.h"
#include "shell/view.h"

// Every screen of the game. A new one is a class in the file of its name, whose maker is declared and listed
// here.

// start/
std::unique_ptr<View> makeLogo();
std::unique_ptr<View> makeTitleMessage();
std::unique_ptr<View> makeTitleServer();
std::unique_ptr<View> makeTitle();
std::unique_ptr<View> makeTitleName();
std::unique_ptr<View> makeMaintenance();
// home/
std::unique_ptr<View> makeHome();
std::unique_ptr<View> makeTown();
// hero/
std::unique_ptr<View> makeSetParty();
std::unique_ptr<View> makeHero();
// quest/
std::unique_ptr<View> makeAdventure();
std::unique_ptr<View> makeCampaignMap();
// shop/
std::unique_ptr<View> makeShop();
// shop/gacha/
std::unique_ptr<View> makeGacha();
std::unique_ptr<View> makeGachaPlay();
// battle/flow/
std::unique_ptr<View> makeBattle();
// coop/
std::unique_ptr<View> makeCrusade();
std::unique_ptr<View> makeFriends();
std::unique_ptr<View> makeMulti();

// devtools/
std::unique_ptr<View> makeTestMotion();
std::unique_ptr<View> makePlayground();

// Hands over the makers themselves, so no screen is built here. The compiler cannot check the
// names: whoever changes one must change the callers that ask for it.
void registerViews() {
    registerView("mode_logo", makeLogo);
    registerView("mode_title_message", makeTitleMessage);
    registerView("mode_title_server", makeTitleServer);
    registerView("mode_title", makeTitle);
    registerView("mode_title_name", makeTitleName);
    registerView("mode_maintenance", makeMaintenance);

    registerView("mode_home", makeHome);
    // Name and maker need not match: "mode_kingdom" leads to makeTown, as "mode_harlen" below
    // leads to makePlayground.
    registerView("mode_kingdom", makeTown);
    registerView("mode_set_party", makeSetParty);
    registerView("mode_hero", makeHero);
    registerView("mode_adventure", makeAdventure);
    registerView("mode_map", makeCampaignMap);
    registerView("mode_multi", makeMulti);
    registerView("mode_shop", makeShop);
    registerView("mode_gacha", makeGacha);
    registerView("mode_gacha_play", makeGachaPlay);
    registerView("mode_battle", makeBattle);
    registerView("mode_crusade", makeCrusade);
    registerView("mode_friend", makeFriends);

    // What stands below this line exists only in a sandbox or on a simulator. A screen for players
    // belongs above it.
    if (!setting().sandbox && !device().simulator) return;
    registerView("mode_testmotion", makeTestMotion);
    registerView("mode_harlen", makePlayground);
}
