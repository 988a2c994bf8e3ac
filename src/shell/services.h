// Services: what the lower floors need from the floors above them. `app` fills the record at start; each
// entry may be missing, so that a floor also works without those above.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class View;

struct Services {
    // Words to the player.
    std::function<void(const std::string& text)> makeNotice;
    std::function<void()> deleteNoticeWindow;
    std::function<void(const std::string& message, const std::vector<std::string>& labels,
                       std::function<void(int selected)> onSelect)>
        showAlert;
    // A line over everything that only developers read; "" takes it away.
    std::function<void(const std::string& words)> showDeveloperBanner;

    std::function<void()> removeMenu;       // the header and footer go
    std::function<void()> setTopValue;      // the header asks anew, and with it for all that is in doubt
    std::function<void()> cancelLongPress;  // a list begins to scroll under the finger

    // The story and the tutorial.
    std::function<void()> endStory;  // ends a running story scene without its end callback
    std::function<bool()> tutorialEndCheck = [] { return true; };
    struct TutorialShows {
        bool header = true, footer = true, mapView = true;
    };
    std::function<TutorialShows(bool onlyAsk)> checkTutorial = [](bool) { return TutorialShows{}; };

    // The lobby of a party of several players, on the screen where a player alone sets up his own. It lives
    // as long as what comes back.
    std::function<std::shared_ptr<void>(View& view)> openRoomLobby;

    // The shop.
    std::function<void(View& view, std::function<void()> onClose)> makeGemChargeView;
    std::function<void(View& view)> makeStaminaChargeView;
    std::function<void()> startStore;  // sets up the shop of the platform
    // Tells the server what was paid for and it may not know yet.
    std::function<void(std::function<void()> onDone)> iapDataCheck;

    // Missing in builds without such a service.
    std::function<void(const std::string& application, const std::string& id)> startAnalytics;
    std::function<void(const Value& event)> sendAnalytics;
};

extern Services services;

// Calls a service that may be missing.
template <typename Function, typename... Arguments>
void callIf(const Function& function, Arguments&&... arguments) {
    if (function) function(std::forward<Arguments>(arguments)...);
}
