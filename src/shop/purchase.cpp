#include "shop/purchase.h"

#include "engine/device.h"
#include "engine/random.h"
#include "engine/system.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "shell/view.h"
#include "shell/words.h"
#include "shop/receipts.h"
#include "shop/store_info.h"
#include "text/rvt_text_data.h"
#include "ui/message.h"
#include "ui/push.h"
#include "windows/gem_recheck.h"

namespace {

void start() {
    game.isDeedUnderWay = game.isStoreBusy = true;
    gameMaster().nowLoading->playFunc();
}

// Titles and texts of what a purchase may come to.
constexpr int cancelled = 600095, cancelledText = 600096, failed = 600097, failedText = 600098;

std::function<void(const StoreTransaction&)> telling(const Owner& visit, int title, int text) {
    return [=](const StoreTransaction&) {
        game.isStoreBusy = false;
        if (visit->ended()) return;
        game.ALERT = nativeAlert(getTextData(title), getTextData(text), {getTextData(TextId::ok)}, [](int) {
            game.ALERT = 0;
            endPurchase();
        });
    };
}

// The store has written a receipt; the money may still be on its way.
bool isPaid(const StoreTransaction& transaction) {
    return Value::parse(transaction.receipt)["purchaseState"].whole() == 0;
}

void iapSuccessFunc(const Owner& visit, const StoreTransaction& transaction,
                    std::function<void(bool)> onRecorded) {
    if (visit->ended()) return sendReceipts();  // by now another account may play here
    sendReceipt(transaction, [=](bool isAnswered) {
        if (visit->ended()) {
            game.isDeedUnderWay = false;
            return;
        }
        if (isAnswered) return onRecorded(isPaid(transaction));
        endPurchase();
        NetworkErrorMessage();
    });
}

// --- on a developer's machine ------------------------------------------------------------------------------

// As if the store had been paid; the server believes none of it.
void buyInSandbox(int pack, const StoreInfo::Hook& record) {
    start();
    const Value& bought = (*game.IAP_DATA)[pack];
    nativeAlert("購入処理[sandbox]",
                bought["name"].text("") + "(" + bought["pid"].text("") + ")を購入しました", {"ＯＫ"},
                [](int) { gameMaster().nowLoading->stopFunc(); });
    std::string number = std::to_string(showRandom().between(10, 99));
    record({.state = "purchased",
            .productIdentifier = storeInfo().currentProductList[std::size_t(pack - 1)],
            .identifier = "SimTest00000:" + std::to_string(deviceSeconds()) + ":" + number});
}

void grantForTest(const std::function<void(bool)>& onRecorded) {
    std::string gem = getWord("gem");
    game.ALERT = nativeAlert(gem + "購入テスト", gem + "を100ｺ購入します\n※100ｺ固定", {"OK"}, [=](int) {
        game.ALERT = 0;
        onRecorded(true);
    });
}

// One after another, and then their gems.
void replay(std::vector<StoreTransaction> left, const std::function<void()>& onDone) {
    if (left.empty()) {
        endPurchase();
        return ipaRecheck([onDone](double gems) {
            if (gems > 0) diamondLog(1, gems);
            onDone();
        });
    }
    StoreTransaction next = left.back();
    left.pop_back();
    sendReceipt(next, [=](bool) { replay(left, onDone); });
}

}  // namespace

void endPurchase() {
    game.isDeedUnderWay = false;
    gameMaster().nowLoading->stopFunc();
}

void iapFunc(View& view, const Ref<DisplayObject>& button, int pack, std::function<void(bool)> onRecorded) {
    Owner visit = view.visit;
    auto record = [=](const StoreTransaction& transaction) {
        game.isStoreBusy = false;
        retryGetDBdata(scriptURL("gemshop.php"), command("storeCheckStart", {{"inappid", pack}}),
                       [](const Value&) {}, {.loading = false});
        iapSuccessFunc(visit, transaction, onRecorded);
    };
    if (device().simulator && setting().debug)
        Push(button, [=](PressEvent&) { buyInSandbox(pack, record); });
    else if (setting().debug && setting().iapTest)
        Push(button, [=](PressEvent&) { grantForTest(onRecorded); });
    else
        storeInfo().extendPurchaseButtonMethod(button, pack, start,
                                               {.purchased = record,
                                                .cancelled = telling(visit, cancelled, cancelledText),
                                                .missed = telling(visit, failed, failedText)});
}

void iapDataCheck(std::function<void()> onDone) {
    auto left = pendingReceipts();
    if (left.empty() || alive(game.Message) || game.isDeedUnderWay) return sendReceipts(onDone);
    makeMessage({{"未完了の決済処理を行います"}}, {.onClose = [=] {
                    game.isDeedUnderWay = true;
                    gameMaster().nowLoading->playFunc();
                    replay(left, onDone);
                }});
}

void diamondLog(int reason, double gems) {
    saveDB("logs", Value::object({{"id", ""}}),
           Value::object({{"mid", game.AID},
                          {"qty", gems},
                          {"after", game.GEM + gems},  // the header hears of them later
                          {"case", reason},
                          {"created", game.TimeMaster}}),
           {}, false);
}
