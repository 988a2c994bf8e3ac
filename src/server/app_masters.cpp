#include "server/app_masters.h"

#include "engine/tween.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/setting.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

Ref<Group> developerBanner;
bool hasRedirected = false;  // lets one request pass between two visits of the maintenance view

// What a closed game must answer all the same: login, and the report of a battle that was won.
bool isExempt(const std::string& url, const std::string& requestString) {
    std::string tableScript = setting().url_main.substr(setting().url_main.rfind('/') + 1);
    for (std::string_view script :
         std::initializer_list<std::string_view>{tableScript, "login.php", "init.php", "playerdata_proc.php"})
        if (url.find(script) != std::string::npos) return true;
    return requestString.find("t@clear") != std::string::npos ||
           requestString.find("proc@clear") != std::string::npos;
}

void blink(const Ref<Text>& text) {
    tweenTo(text, {.time = 1100, .alpha = 0.2, .onEnd = [text] {
                       tweenTo(text, {.time = 1100, .alpha = 1, .onEnd = [text] { blink(text); }});
                   }});
}

void showDeveloperBanner(const std::string& words) {
    developerBanner = Group::make(stage());
    Rectangle::make(developerBanner, 0, 0, screenWidth, 13, {255, 255, 255, 90});
    auto text =
        newText(developerBanner, words, 0, 6.5, {.size = 12, .color = white, .outline = Color(255, 0, 0)});
    placeLeft(text, 2);
    blink(text);
    Push(text, [](PressEvent&) { setViewLater("mode_maintenance"); });
}

}  // namespace

std::string editionField(const std::string& name) {
    return game.APPMASTERS[name + setting().deviceCase].text("");
}

bool isNewerVersionOut() { return editionField("ver") > setting().AppVersion; }

void maintenanceCheck(const std::string& url, const std::string& requestString) {
    if (game.APPMASTERS.isAbsent()) return;
    del(developerBanner);
    bool isNewer = isNewerVersionOut();
    bool isClosed = parseNumber(editionField("open")) == 0;
    bool isPlayer = game.DEVELOPER != 1;
    if (!isPlayer && (isNewer || isClosed)) {
        showDeveloperBanner(isNewer ? "【開発者】新バージョンありまっせ！" : "【開発者】メンテちう");
        return;
    }
    bool redirects = (isNewer || isClosed) && !hasRedirected && !isExempt(url, requestString);
    hasRedirected = redirects;
    // A newer version is told at the title.
    if (redirects && !isNewer) setViewLater("mode_maintenance");
}

void loadAppMasters(std::function<void()> onDone) {
    loadDB("appMasters", "first", {.condition = Value::object({{"id", 1}})},
           [onDone = std::move(onDone)](const ReplyEvent& event) {
               Value record = Value::parse(event.response);
               if (event.isError || !record.isObject()) return NetworkErrorMessage();
               for (const char* field : {"roomlink", "server", "langLDB"})
                   if (record.has(field)) record.set(field, Value::parse(record[field].text("")));
               game.APPMASTERS = std::move(record);
               callIf(onDone);
           });
}
