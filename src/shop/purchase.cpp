/*
 * Ties a button to the platform's store, or in debug settings to a test purchase, and carries the
 * result to the server. The handlers of one button share a Purchase: `start` takes a deed and
 * marks the store as busy, `end` clears the mark and hands the deed on. A payment passes through
 * `record`, `iapSuccessFunc` and `sendReceipt` before `onRecorded` is called. `iapDataCheck` sends
 * older payments again, one at a time, and then asks for their gems.
 */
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

// It lives as long as a handler holds it and serves each tap on its button; `start` takes a new
// deed every time.
struct Purchase {
    Owner visit;
    HearOfPayment onRecorded;
    Deed deed = {};  // while the store has it

    void start() {
        deed = beginDeed(visit);
        game.isStoreBusy = true;
        gameMaster().nowLoading->playFunc();
    }
    // Whoever calls this owns the deed from now on and decides how long it lasts; a second call
    // gets nullptr.
    Deed end() {
        game.isStoreBusy = false;
        return std::exchange(deed, nullptr);
    }
};
using PurchaseRef = std::shared_ptr<Purchase>;

// Titles and texts of what a purchase may come to.
constexpr int cancelled = 600095, cancelledText = 600096, failed = 600097, failedText = 600098;

// Makes the handler for a purchase that came to nothing. The alert's own handler holds the deed
// until the player taps OK, and then stops the loading display that `start` began. If the visit
// has ended, the deed is dropped and nothing is shown.
std::function<void(const StoreTransaction&)> telling(const PurchaseRef& purchase, int title, int text) {
    return [=](const StoreTransaction&) {
        Deed deed = purchase->end();
        if (purchase->visit->ended()) return;
        game.ALERT =
            nativeAlert(getTextData(title), getTextData(text), {getTextData(TextId::ok)}, [deed](int) {
                game.ALERT = 0;
                gameMaster().nowLoading->stopFunc();
            });
    };
}

// The store has written a receipt; the money may still be on its way.
bool isPaid(const StoreTransaction& transaction) {
    // Only state 0 counts as paid; the receipt is sent to the server either way, and `onRecorded`
    // learns the difference.
    return Value::parse(transaction.receipt)["purchaseState"].whole() == 0;
}

void iapSuccessFunc(const PurchaseRef& purchase, const StoreTransaction& transaction) {
    // The purchase ends before the visit is looked at, so the store doesn't stay marked as busy
    // when the player has left. The visit is asked again after sending, because he may leave while
    // the answer is awaited.
    Deed deed = purchase->end();
    if (purchase->visit->ended()) return sendReceipts();  // by now another account may play here
    // Also without an answer: he has paid, and the home sends the receipt again.
    sendReceipt(transaction, [=] {
        if (!purchase->visit->ended()) purchase->onRecorded(isPaid(transaction), deed);
    });
}

// --- on a developer's machine ------------------------------------------------------------------------------

// As if the store had been paid; the server believes none of it.
void buyInSandbox(int pack, const PurchaseRef& purchase, const StoreInfo::Hook& record) {
    purchase->start();
    const Value& bought = (*game.IAP_DATA)[pack];
    nativeAlert("購入処理[sandbox]",
                bought["name"].text("") + "(" + bought["pid"].text("") + ")を購入しました", {"ＯＫ"},
                [](int) { gameMaster().nowLoading->stopFunc(); });
    std::string number = std::to_string(showRandom().between(10, 99));
    // Packs count from 1 and the list from 0, so pack 3 takes entry 2. Seconds and a random number
    // from 10 to 99 keep the identifiers of test purchases apart, unless both happen to agree.
    record({.state = "purchased",
            .productIdentifier = storeInfo().currentProductList[std::size_t(pack - 1)],
            .identifier = "SimTest00000:" + std::to_string(deviceSeconds()) + ":" + number});
}

void grantForTest(const PurchaseRef& purchase) {
    std::string gem = getWord("gem");
    game.ALERT = nativeAlert(gem + "購入テスト", gem + "を100ｺ購入します\n※100ｺ固定", {"OK"}, [=](int) {
        game.ALERT = 0;
        // No store takes part, so `start` was never called and the deed is taken only here, for
        // the caller to hold.
        purchase->onRecorded(true, beginDeed(purchase->visit));
    });
}

// One after another, and then their gems.
void replay(std::vector<StoreTransaction> left, const Deed& deed, const std::function<void()>& onDone) {
    // Each call sends one receipt, from the back of the list, and the next call waits for its
    // answer. Three receipts make three sendings, and the fourth call finds the list empty and
    // asks for the gems once. A failed sending doesn't break the chain, since `sendReceipt` calls
    // back in any case; the deed is passed along to the end.
    if (left.empty()) {
        gameMaster().nowLoading->stopFunc();
        return ipaRecheck([onDone](double gems) {
            if (gems > 0) diamondLog(1, gems);
            onDone();
        });
    }
    StoreTransaction next = left.back();
    left.pop_back();
    sendReceipt(next, [=] { replay(left, deed, onDone); });
}

}  // namespace

void iapFunc(View& view, const Ref<DisplayObject>& button, int pack, HearOfPayment onRecorded) {
    // Shared, because the button's handlers run long after this function has returned. It keeps
    // the visit and not the view, so it can tell later that the screen has gone.
    auto purchase = std::make_shared<Purchase>(Purchase{view.visit, std::move(onRecorded)});
    auto record = [=](const StoreTransaction& transaction) {
        // Nobody waits for it, and a word of its failure would deny a purchase that went well.
        getDBdata(scriptURL("gemshop.php"), command("storeCheckStart", {{"inappid", pack}}),
                  [](const ReplyEvent&) {});
        iapSuccessFunc(purchase, transaction);
    };
    // The sandbox needs both the simulator and debug; the fixed grant needs debug and `iapTest`.
    // All else goes to the real store.
    if (device().simulator && setting().debug)
        Push(button, [=](PressEvent&) { buyInSandbox(pack, purchase, record); });
    else if (setting().debug && setting().iapTest)
        Push(button, [=](PressEvent&) { grantForTest(purchase); });
    else
        storeInfo().extendPurchaseButtonMethod(button, pack, [=] { purchase->start(); },
                                               {.purchased = record,
                                                .cancelled = telling(purchase, cancelled, cancelledText),
                                                .missed = telling(purchase, failed, failedText),
                                                .unanswered = [=] { purchase->end(); }});
}

void iapDataCheck(std::function<void()> onDone) {
    auto left = pendingReceipts();
    // With nothing pending, or while a message or a deed is in the way, the player isn't asked:
    // `sendReceipts` sends quietly what it may and then calls `onDone`.
    if (left.empty() || alive(game.Message) || isDeedUnderWay()) return sendReceipts(onDone);
    makeMessage({{"未完了の決済処理を行います"}}, {.onClose = [=] {
                    gameMaster().nowLoading->playFunc();
                    // The view is looked up when the message closes, so the deed belongs to the
                    // screen that is open then.
                    replay(left, beginDeed(gameMaster().nowView()->visit), onDone);
                }});
}

// Call it before the gems are added to game.GEM: with 200 there and 50 late ones, "after" is 250.
void diamondLog(int reason, double gems) {
    saveDB("logs", Value::object({{"id", ""}}),
           Value::object({{"mid", game.AID},
                          {"qty", gems},
                          {"after", game.GEM + gems},  // the header hears of them later
                          {"case", reason},
                          {"created", game.TimeMaster}}),
           {}, false);
}
