#include "shell/leaving.h"

#include "engine/clock.h"
#include "engine/system.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/view.h"

void alertJump(const std::string& message, const std::string& viewName, Value post) {
    gameMaster().nowLoading->stopFunc();
    gameMaster().front_message->clear();  // a message that is open would hold this one back
    gameMaster().web_view->clear();       // and a page would hide it
    callIf(services.showAlert, message, std::vector<std::string>{"OK"}, [=](int) {
        if (viewName.empty()) return;
        gameMaster().bgm->stop(10);
        gameMaster().bgm->filename.clear();  // the next screen may have the same music
        callIf(services.deleteNoticeWindow);
        callIf(services.removeMenu);
        game.MULTI_MODE = false;  // he has been told that he goes: nobody asks whether he wants to
        leaveFor(viewName, post);
    });
}

// A story that runs would go on over the next screen.
static bool switchView(const std::string& viewName, const Value& post, const std::string& fadeCase = "") {
    bool isGranted = gameMaster().setView(viewName, post, fadeCase);
    if (isGranted) callIf(services.endStory);
    return isGranted;
}

void leaveFor(const std::string& viewName, Value post, const std::string& fadeCase) {
    if (switchView(viewName, post, fadeCase)) return;
    after(1, gameMaster().nowView()->visit, [=] { leaveFor(viewName, post, fadeCase); });
}

void tellOfFullDevice(const std::string& viewName) {
    game.ALERT =
        nativeAlert("お知らせ", "端末の空き容量が不足しています。\n空きを作ってもう一度お試し下さい。",
                    {"OK"}, [=](int) { leaveFor(viewName); });
}

void setViewLater(const std::string& viewName, Value post) {
    if (viewName.empty()) return;
    gameMaster().nowLoading->stopFunc();
    // Without an owner: it switches whatever is shown by then.
    after(150, nobody, [=] { switchView(viewName, post); });
}
