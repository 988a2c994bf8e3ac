#include "shop/purchase.h"

#include "engine/system.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/view.h"
#include "shop/receipts.h"
#include "shop/store_info.h"
#include "text/rvt_text_data.h"

namespace {

void start() {
    game.isDeedUnderWay = game.isStoreBusy = true;
    gameMaster().nowLoading->playFunc();
}

// The player is on another screen, where nothing waits for this any more.
void leaveBehind() { game.isDeedUnderWay = false; }

std::function<void(const StoreTransaction&)> telling(const Owner& visit, int title, int text) {
    return [=](const StoreTransaction&) {
        game.isStoreBusy = false;
        if (visit->ended()) return leaveBehind();
        game.ALERT = nativeAlert(getTextData(title), getTextData(text), {getTextData(10001)}, [](int) {
            game.ALERT = 0;
            endPurchase();
        });
    };
}

// The store has written a receipt; the money may still be on its way.
bool isPaid(const StoreTransaction& transaction) {
    return Value::parse(transaction.receipt)["purchaseState"].whole() == 0;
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
        sendReceipt(transaction, [=](bool isAnswered) {
            if (visit->ended()) return leaveBehind();
            if (isAnswered) return onRecorded(isPaid(transaction));
            endPurchase();
            NetworkErrorMessage();
        });
    };
    storeInfo().extendPurchaseButtonMethod(button, pack, start,
                                           {.purchased = record,
                                            .cancelled = telling(visit, 600095, 600096),
                                            .missed = telling(visit, 600097, 600098)});
}
