/*
 * Brings a game up and takes it down in a fixed order. The constructor describes the device and
 * reads the settings first, because registerViews looks at both, then fills the services,
 * registers the views, builds the scene manager and asks for the first view. The destructor ends
 * the manager while services and views still exist, and afterwards sets the globals back to their
 * defaults.
 */
#include "app/start_game.h"

#include "app/application_events.h"
#include "app/fill_services.h"
#include "app/views.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/log.h"
#include "server/room_link.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/view.h"
#include "start/old_layout.h"
#include "text/rvt_text_data.h"
#include "ui/push.h"
#include "windows/download/downloader.h"

namespace {

// Searches the whole string and minds upper and lower case: "ja_JP.UTF-8" matches, "en_US.UTF-8"
// does not.
bool isJapanese(const std::string& language) {
    constexpr const char* signs[] = {"日本", "JP", "jp", "ja", "1041"};
    return std::any_of(std::begin(signs), std::end(signs),
                       [&](const char* sign) { return language.find(sign) != language.npos; });
}

void prepareDevice(bool simulator) {
    Device machine = device();
    machine.simulator = simulator;
    // The 32 characters leave out the line break at the end of the file. An unreadable file gives
    // an empty identifier.
    if (simulator) machine.identifier = readFile("/etc/machine-id").value_or("").substr(0, 32);
    setDevice(machine);
    setConsole(simulator);
}

}  // namespace

struct RunningGame::Parts {
    GameMaster master;
    ApplicationEvents events;  // its front frame lies above the manager's layers
};

RunningGame::RunningGame(Engine&, Options options) {
    prepareDevice(options.simulator);
    readSetting(options.server);
    setTextFolder(folders().application / "data/text");
    // Passed as a function, so a later change of LangMaster counts at the next call.
    setTextLanguage([] { return game.LangMaster; });
    game.ISJAPAN = isJapanese(device().language);
    print("country:" + device().language + " / isJP:" + (game.ISJAPAN ? "1" : "0"));
    fillServices();
    forgetBrokenArchives();
    setDownloadsApart();
    registerViews();
    if (device().isAndroid() && !device().simulator)
        callIf(services.startAnalytics, "VELMORA(Android)", setting().analyticsId);
    parts_ = std::make_unique<Parts>();
    parts_->master.setView("mode_logo");
}

RunningGame::~RunningGame() {
    parts_->master.final();
    closeRoomLink();
    forgetViews();
    parts_.reset();
    resetPress();
    services = {};
    game = {};
}
