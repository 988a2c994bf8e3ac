#include "home/web_pages.h"

#include "engine/system.h"
#include "shell/game_state.h"
#include "ui/notice.h"

namespace {

// The clock makes each address a new one, so that no old copy is shown.
void openPage(const std::string& field, const std::string& query) {
    std::string clock = numberText(std::floor(game.TimeMaster));
    if (!openAddress(game.APPMASTERS[field].text("") + query + clock)) makeNotice("ページを開けませんでした");
}

}  // namespace

void supportFunc() { openPage("supurl", "?mid=" + std::to_string(game.AID) + "&"); }

void creditFunc() { openPage("creditURL", "?"); }
