// StoreInfo: the one object that talks to the platform's store. It knows which products
// there are, lets one purchase run at a time and tells its outcome. It gives nothing away: each payment
// becomes a receipt (receipts.h), and the server credits it.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/store.h"

#include <functional>
#include <memory>

class StoreInfo {
public:
    enum class Platform { none, apple, google, googleBilling, amazon };
    using Hook = std::function<void(const StoreTransaction&)>;
    // What becomes of a purchase; exactly one of the first three is called, if the store answers at all.
    struct Outcome {
        Hook purchased = {}, cancelled = {}, missed = {};
        std::function<void()> unanswered = {};  // for a minute; the others may still follow
    };

    explicit StoreInfo(std::unique_ptr<Store> store);
    ~StoreInfo() { life_->endLife(); }

    void initProduct();
    void updateValidProduct();
    // What runs; screens ask for all three at once (`allIsProc`).
    bool isUpdateValidProduct() const { return updateValidProduct_isProc; }
    // Counted from 1, in the order in which the store told them; nothing beyond the ends. Of those that the
    // store has rejected only the identifier is known.
    std::optional<StoreProduct> getProduct(int index, bool isValid = true) const;

    // `index` is a pack's number: its place in the list of products, from 1.
    void purchaseProc(int index, Outcome outcome);
    bool isPurchase() const { return purchase_isProc; }
    bool canPurchase() const { return store_->canMakePurchases(); }
    void restoreProc(std::function<void(double originalDate)> onRestored);
    bool isRestoreProc() const { return restore_isProc; }
    // While something runs, nothing else begins.
    bool allIsProc() const { return purchase_isProc || restore_isProc || updateValidProduct_isProc; }

    // For a screen whose buttons buy by themselves; there is none yet. `start` comes first.
    void extendPurchaseButtonMethod(const Ref<DisplayObject>& button, int index, std::function<void()> start,
                                    Outcome outcome);
    void extendRestoreButtonMethod(const Ref<DisplayObject>& button, std::function<void(double)> onRestored);

    Platform platform = Platform::none;
    std::vector<std::string> currentProductList;
    std::vector<StoreProduct> validProductList;
    std::vector<std::string> invalidProductList;

private:
    void transactionCallback(const StoreTransaction& transaction);
    void endPurchase(const StoreTransaction& transaction, Hook Outcome::*hook);
    void watchPurchase();
    void transactionFailed();  // ends what runs, also after a purchase that went well

    std::unique_ptr<Store> store_;
    std::shared_ptr<Visit> life_ = std::make_shared<Visit>();
    bool purchase_isProc = false, restore_isProc = false, updateValidProduct_isProc = false;
    std::string wanted_;  // the product of the purchase that runs
    Outcome outcome_;
    std::function<void(double)> restore_user_func;
    TimerId watch_ = 0, loading_ = 0;
};

// Makes the wrapper of the running game and lets it ask for the products.
void createStoreInfo(std::unique_ptr<Store> store);
StoreInfo& storeInfo();
