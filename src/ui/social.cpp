/*
 * Shares a message with the store link of the device's platform, with the loading sign running
 * from the call until the outcome arrives. Where sharing is impossible it returns early, and only
 * the simulator explains why.
 */
#include "ui/social.h"

#include "engine/device.h"
#include "engine/system.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "ui/message.h"

void showPopupSocial(const std::string& message) {
    if (!canShare()) {
        if (device().simulator)
            nativeAlert("Build for device",
                        "This plugin is not supported on the Gamelink Simulator, please build for an "
                        "iOS/Android device or the Xcode simulator",
                        {"OK"});
        return;
    }
    bool isGoogle = setting().deviceCase == "Google";
    gameMaster().nowLoading->playFunc();
    share(message, game.APPMASTERS[isGoogle ? "urlGoogle" : "urliOS"].text(""),
          [](const std::string& outcome) {
              // Stops for each outcome, but only "sent" is confirmed to the player.
              gameMaster().nowLoading->stopFunc();
              if (outcome == "sent") showAlert("送信しました");
          });
}
