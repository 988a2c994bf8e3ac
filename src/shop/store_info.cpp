/*
 * Stands between the shop screens and the platform's store. One StoreInfo is shared by the whole
 * game; it loads the product list, runs one purchase at a time and takes in each transaction that
 * the store reports. A purchase sets the flags and the wanted product, and transactionCallback
 * later matches the report to it and calls one hook of its Outcome. Receipts are kept before the
 * store is told to finish, so a payment can survive a crash in between. The flags also tell the
 * buttons when to hold back.
 */
#include "shop/store_info.h"

#include "engine/device.h"
#include "engine/system.h"
#include "shell/deed.h"
#include "shell/game_state.h"
#include "shell/setting.h"
#include "shop/products.h"
#include "shop/receipts.h"
#include "ui/push.h"

namespace {

constexpr int patience = 60;           // seconds that a store may take when it asks the player nothing
constexpr double loadingTime = 30000;  // ms; a store that never tells its products holds nothing up

std::unique_ptr<StoreInfo> current;

// The order decides: Amazon goes before Android, and Android before what the store itself offers.
// A store that offers only "google" counts as googleBilling on Android or by setting, otherwise as
// plain google.
StoreInfo::Platform platformOf(const Store& store) {
    if (isAmazonStore()) return StoreInfo::Platform::amazon;
    if (setting().store == "google" || device().isAndroid()) return StoreInfo::Platform::googleBilling;
    auto offered = store.availableStores();
    auto offers = [&](const char* name) { return std::ranges::find(offered, name) != offered.end(); };
    if (offers("apple")) return StoreInfo::Platform::apple;
    return offers("google") ? StoreInfo::Platform::google : StoreInfo::Platform::none;
}

void tellForbidden() {
    game.ALERT = nativeAlert("お知らせ",
                             "年齢制限などにより、購入が禁止されている可能性がございます。"
                             "20歳未満の方はご両親の許可の下、購入頂きますようお願い申し上げます。",
                             {"OK"});
}

}  // namespace

void createStoreInfo(std::unique_ptr<Store> store) {
    current = std::make_unique<StoreInfo>(std::move(store));
    // Has to come before the loading, which gives up at once while the product list is empty.
    current->initProduct();
    current->updateValidProduct();
}

// Valid only after createStoreInfo; before that there is nothing to point to.
StoreInfo& storeInfo() { return *current; }

StoreInfo::StoreInfo(std::unique_ptr<Store> store) : store_(std::move(store)) {}

// What a payment of an earlier run has left with the store comes back from here, is written down and only
// then finished: nothing is thrown away unseen.
void StoreInfo::initProduct() {
    platform = platformOf(*store_);
    // The product list then stays empty, so nothing is loaded and every index given to
    // purchaseProc is unknown.
    if (platform == Platform::none) return;
    currentProductList = productList();
    store_->init([this](const StoreTransaction& transaction) { transactionCallback(transaction); });
}

void StoreInfo::updateValidProduct() {
    if (device().simulator || currentProductList.empty() || !store_->canLoadProducts()) return;
    updateValidProduct_isProc = true;
    // A timer left from an earlier loading would clear the flag of this one too soon.
    cancel(loading_);
    loading_ = after(loadingTime, life_, [this] { updateValidProduct_isProc = false; });
    store_->loadProducts(currentProductList,
                         [this](std::vector<StoreProduct> known, std::vector<std::string> rejected) {
                             // An answer after the 30 seconds is still taken over; the time limit
                             // only lifts the flag.
                             validProductList = std::move(known);
                             invalidProductList = std::move(rejected);
                             updateValidProduct_isProc = false;
                         });
}

// Indexes count from 1. Index 0 wraps round to a huge place, which the check on index catches
// before the list is touched.
std::optional<StoreProduct> StoreInfo::getProduct(int index, bool isValid) const {
    std::size_t place = std::size_t(index) - 1,
                count = isValid ? validProductList.size() : invalidProductList.size();
    if (index < 1 || place >= count) return std::nullopt;
    return isValid ? validProductList[place] : StoreProduct{.productIdentifier = invalidProductList[place]};
}

void StoreInfo::purchaseProc(int index, Outcome outcome) {
    bool isKnown = index >= 1 && index <= int(currentProductList.size());
    if (!isKnown || !canPurchase()) {
        // The hook gets an empty transaction, as the store was never asked. The alert is shown
        // only for a known product, where buying itself is barred.
        if (outcome.missed) outcome.missed({});
        if (isKnown) tellForbidden();
        return;
    }
    // Flag, product and outcome are in place before the store is asked, because its report is
    // matched against them.
    purchase_isProc = true;
    wanted_ = currentProductList[std::size_t(index - 1)];
    outcome_ = std::move(outcome);
    noteBuyer(wanted_);
    store_->purchase(wanted_);
    watchPurchase();
}

// A store that never answers gives the game back; whatever it reports later is still written down.
void StoreInfo::watchPurchase() {
    cancel(watch_);
    // Runs once a second and counts only seconds in a row without a question: after 59, an open
    // dialog sets the count back to 0. The count is shared so that it lasts from one tick to the
    // next.
    watch_ = every(1000, life_, [this, waited = std::make_shared<int>(0)] {
        *waited = store_->isAsking() ? 0 : *waited + 1;
        if (*waited < patience) return;
        cancel(watch_);
        // wanted_ and outcome_ stay, so a late report still reaches the hooks of this purchase.
        purchase_isProc = false;
        if (outcome_.unanswered) outcome_.unanswered();
    });
}

void StoreInfo::transactionCallback(const StoreTransaction& transaction) {
    const std::string& state = transaction.state;
    // Not decided yet: nothing is kept or finished, and the purchase goes on waiting.
    if (state == "pending") return;
    // The receipt is written before any hook runs. Other states have none to keep and count as
    // kept.
    bool isKept = state != "purchased" || keepReceipt(transaction);
    if (state == "restored") {
        restore_isProc = false;
        // Emptied before the call, so that several restored purchases tell the caller only once.
        if (auto restored = std::exchange(restore_user_func, nullptr)) restored(transaction.originalDate);
    } else if (!wanted_.empty() && transaction.productIdentifier == wanted_) {
        bool isCancelled = state == "cancelled" || state == "revoked";
        // "revoked" counts as cancelled; every state not named here, such as "failed", ends as
        // missed.
        endPurchase(transaction, state == "purchased" ? &Outcome::purchased
                                 : isCancelled        ? &Outcome::cancelled
                                                      : &Outcome::missed);
    } else if (state == "purchased") {
        // Nobody waits for this one, for example a payment from an earlier run, so its receipt is
        // sent from here.
        sendReceipts();
    }
    // Only what is on the device for sure may be forgotten by the store. It tells of the rest at the next
    // start.
    if (!isKept) return;
    // Google sells a product again only once it is consumed.
    if (state == "purchased" && platform == Platform::googleBilling)
        store_->consume({transaction.productIdentifier});
    store_->finishTransaction(transaction);
}

// Everything is reset before the hook is called, so a hook may start the next purchase without
// having it wiped out afterwards.
void StoreInfo::endPurchase(const StoreTransaction& transaction, Hook Outcome::*hook) {
    transactionFailed();
    wanted_.clear();
    Outcome outcome = std::exchange(outcome_, {});
    if (outcome.*hook) (outcome.*hook)(transaction);
}

// Clears all three flags, and endPurchase calls it after a success too.
void StoreInfo::transactionFailed() {
    cancel(watch_);
    purchase_isProc = restore_isProc = updateValidProduct_isProc = false;
}

void StoreInfo::restoreProc(std::function<void(double)> onRestored) {
    restore_isProc = true;
    restore_user_func = std::move(onRestored);
    store_->restore();
}

void StoreInfo::extendPurchaseButtonMethod(const Ref<DisplayObject>& button, int index,
                                           std::function<void()> start, Outcome outcome) {
    Push(button, [=, this](PressEvent&) {
        if (allIsProc() || isDeedUnderWay()) {
            nativeAlert("info", "処理中\n少々お待ちください。", {"OK"});
            return;
        }
        // Runs before purchaseProc, which may call `missed` at once; the hooks can rely on start
        // having been called.
        start();
        purchaseProc(index, outcome);
    });
}

void StoreInfo::extendRestoreButtonMethod(const Ref<DisplayObject>& button,
                                          std::function<void(double)> onRestored) {
    Push(button, [=, this](PressEvent&) {
        // A tap while something is under way is dropped without a word, unlike on the purchase
        // button.
        if (!allIsProc()) restoreProc(onRestored);
    });
}
