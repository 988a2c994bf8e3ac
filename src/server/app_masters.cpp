/*
 * Holds the gate that each request passes, and the record that sets it. loadAppMasters fills
 * game.APPMASTERS; maintenanceCheck reads it and sends players to the maintenance view, with
 * hasRedirected carried from one request to the next. Until a record has been loaded, the gate
 * lets everything through.
 */
#include "server/app_masters.h"

#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/services.h"
#include "shell/setting.h"

namespace {

bool hasRedirected = false;  // lets one request pass between two visits of the maintenance view

// What a closed game must answer all the same: login, and the report of a battle that was won.
bool isExempt(const std::string& url, const std::string& requestString) {
    // The part after the last slash. Without a slash, npos + 1 wraps to 0 and the whole address is
    // taken.
    std::string tableScript = setting().url_main.substr(setting().url_main.rfind('/') + 1);
    for (std::string_view script :
         std::initializer_list<std::string_view>{tableScript, "login.php", "init.php", "playerdata_proc.php"})
        if (url.find(script) != std::string::npos) return true;
    return requestString.find("t@clear") != std::string::npos ||
           requestString.find("proc@clear") != std::string::npos;
}

}  // namespace

std::string editionField(const std::string& name) {
    return game.APPMASTERS[name + setting().deviceCase].text("");
}

// A record without the field gives "", which is never greater, so no newer version is reported.
bool isNewerVersionOut() { return editionField("ver") > setting().AppVersion; }

void maintenanceCheck(const std::string& url, const std::string& requestString) {
    if (game.APPMASTERS.isAbsent()) return;
    callIf(services.showDeveloperBanner, "");
    bool isNewer = isNewerVersionOut();
    // A field that yields no number doesn't equal 0, and the game then counts as open.
    bool isClosed = parseNumber(editionField("open")) == 0;
    bool isPlayer = game.DEVELOPER != 1;
    if (!isPlayer && (isNewer || isClosed)) {
        callIf(services.showDeveloperBanner,
               isNewer ? "【開発者】新バージョンありまっせ！" : "【開発者】メンテちう");
        return;
    }
    // While the game is closed, requests alternate: the first redirects and sets the flag, the
    // second passes and clears it, the third redirects again. An exempt request clears it too.
    bool redirects = (isNewer || isClosed) && !hasRedirected && !isExempt(url, requestString);
    hasRedirected = redirects;
    // A newer version is told at the title.
    if (redirects && !isNewer) setViewLater("mode_maintenance");
}

void loadAppMasters(std::function<void()> onDone) {
    loadDB("appMasters", "first", {.condition = Value::object({{"id", 1}})},
           [onDone = std::move(onDone)](const ReplyEvent& event) {
               Value record = event.reply;
               if (!event.isDone()) return NetworkErrorMessage();
               // These fields arrive as JSON text and are parsed once here, so that readers find
               // structures. Fields the record lacks are not added.
               for (const char* field : {"roomlink", "server", "langLDB"})
                   if (record.has(field)) record.set(field, Value::parse(record[field].text("")));
               game.APPMASTERS = std::move(record);
               callIf(onDone);
           });
}
