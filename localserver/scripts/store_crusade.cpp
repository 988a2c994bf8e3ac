/*
 * Binds the shared shop functions to the key "crusade", so listing, refreshing and buying all work
 * on that one shop.
 */
#include "localserver/scripts.h"
#include "localserver/shops.h"

namespace localserver {

namespace {

Value check(Call& call) { return shopPage(call, "crusade"); }
Value refresh(Call& call) { return refreshShop(call, "crusade"); }
Value buy(Call& call) { return buyFromShop(call, "crusade"); }

}  // namespace

Script storeCrusade() {
    return {"store_crusade.php", {{"check", check}, {"refresh", refresh}, {"buy", buy}}};
}

}  // namespace localserver
