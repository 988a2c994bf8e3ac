#include "home/web_pages.h"

#include "shell/game_state.h"
#include "shell/outside.h"

namespace {

// The clock makes each address a new one, so that no old copy is shown.
std::string freshPage(const char* field, const std::string& query) {
    return game.APPMASTERS[field].text("") + query + numberText(std::floor(game.TimeMaster));
}

}  // namespace

void supportFunc() { openPage(freshPage("supurl", "?mid=" + std::to_string(game.AID) + "&")); }

void creditFunc() { openPage(freshPage("creditURL", "?")); }
