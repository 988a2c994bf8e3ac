/*
 * Loads the gem packs into `game.IAP_DATA`, keeps open transactions in a file on the device, and
 * asks for consent before a purchase. Saving and deleting both read the whole list, change one
 * entry and write everything back. iapFirstCheck starts the loading display before its first
 * question, and it stays on through the second until an answer ends the dialogue.
 */
#include "ui/purchase_notice.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "shell/small_files.h"
#include "text/rvt_text_data.h"

namespace {

constexpr const char* pendingFile = "idata";

void ask(const std::string& title, const std::string& question, std::function<void(bool yes)> onAnswer) {
    game.ALERT = nativeAlert(title, question, {getTextData(10005), getTextData(10004)}, [=](int button) {
        // Cleared before the answer is passed on: onAnswer may open another alert, whose handle
        // must stay here.
        game.ALERT = 0;
        onAnswer(button == 1);
    });
}

void askWhetherToShowAgain(const std::string& file) {
    ask(getTextData(10003), getTextData(10050), [file](bool yes) {
        // With text in this file, iapFirstCheck asks no more for the same `notice`.
        if (!yes) dataSaveSys(file, "OK");
        gameMaster().nowLoading->stopFunc();
    });
}

// That shop's alert never had any words.
void closeShop() {
    game.ALERT = nativeAlert("", "", {"OK"}, [](int) {
        game.ALERT = 0;
        gameMaster().nowLoading->stopFunc();
        gameMaster().setView("mode_title");
    });
}

}  // namespace

void getIapData(std::function<void()> onDone) {
    if (game.IAP_DATA) return onDone();
    retryGetDBdata(scriptURL("gemshop.php"), command("check"), [onDone](const ReplyEvent& event) {
        game.IAP_DATA.emplace();
        for (Value pack : event.reply["shop"].sequence()) {
            // Made a whole number here too, so that the entry agrees with its key.
            pack.set("id", pack["id"].whole());
            pack.set("addQty", 0);
            (*game.IAP_DATA)[pack["id"].whole()] = pack;
        }
        onDone();
    });
}

Value loadIapData() {
    std::string text = setting().iapDataCheckFlag ? dataLoadSys(pendingFile) : "";
    Value pending = Value::parse(text);
    if (pending.isObject()) return pending;
    if (!text.empty()) {
        report("damaged list of purchases, kept as idata_damaged");
        // The next save overwrites the pending file, so the unreadable text is copied first.
        dataSaveSys("idata_damaged", text);
    }
    return Value::object();
}

void saveIapData(const Value& transaction) {
    if (!setting().iapDataCheckFlag) return;
    Value pending = loadIapData();
    // Saving the same identifier again replaces its entry.
    pending.set(transaction["identifier"].text(""), transaction);
    dataSaveSys(pendingFile, pending.dump());
}

void deleteIapData(const Value& transaction) {
    Value pending = loadIapData();
    std::string identifier = transaction["identifier"].text("");
    if (!pending.has(identifier)) return;
    pending.remove(identifier);
    dataSaveSys(pendingFile, pending.dump());
}

// Returns before the player has answered, and a yes calls nothing back; only a no reaches
// `onRefusal`. Each `notice` has its own file: 1 uses paymentCheck1.
void iapFirstCheck(int notice, std::function<void()> onRefusal) {
    if (setting().deviceCase == "vude") return closeShop();
    std::string file = "paymentCheck" + std::to_string(notice);
    if (!dataLoadSys(file).empty()) return;
    gameMaster().nowLoading->playFunc();
    ask(getTextData(10003), getTextData(600099), [=](bool yes) {
        if (yes) {
            after(100, nobody, [file] { askWhetherToShowAgain(file); });
            return;
        }
        gameMaster().nowLoading->stopFunc();
        if (onRefusal) onRefusal();
    });
}
