/*
 * Connects the lower parts of the program to functions above them by storing callables in the
 * global `services`. Code below can then open windows or start the shop without including their
 * headers. RunningGame fills the table before it registers the views and empties it at its end.
 */
#include "app/fill_services.h"

#include "coop/room_lobby.h"
#include "server/player_story.h"
#include "shell/services.h"
#include "shop/gem_shop.h"
#include "shop/purchase.h"
#include "shop/simulated_store.h"
#include "shop/stamina_charge.h"
#include "shop/store_info.h"
#include "ui/developer_banner.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "windows/guide/tutorial_road.h"
#include "windows/story/story_player.h"

void fillServices() {
    services.openRoomLobby = openRoomLobby;
    services.makeNotice = makeNotice;
    services.deleteNoticeWindow = deleteNoticeWindow;
    services.showAlert = showAlert;
    services.showDeveloperBanner = showDeveloperBanner;
    services.removeMenu = removeMenu;
    // A lambda, since default arguments do not travel with a function's address.
    services.setTopValue = [] { setTopValue(); };
    services.cancelLongPress = cancelLongPress;
    services.endStory = [] { skipADV(false); };
    services.tutorialEndCheck = tutorialEndCheck;
    services.makeGemChargeView = makeGemChargeView;
    services.makeStaminaChargeView = makeStaminaChargeView;
    // Each call makes a new store and hands its ownership to createStoreInfo.
    services.startStore = [] { createStoreInfo(std::make_unique<SimulatedStore>()); };
    services.iapDataCheck = iapDataCheck;
    services.checkTutorial = followTutorial;
}
