/*
 * Ties the three commands of one shop to the shared shop functions, each with the fixed shop name
 * "rare".
 */
#include "localserver/scripts.h"
#include "localserver/shops.h"

namespace localserver {

namespace {

Value check(Call& call) { return shopPage(call, "rare"); }
Value refresh(Call& call) { return refreshShop(call, "rare"); }
Value buy(Call& call) { return buyFromShop(call, "rare"); }

}  // namespace

Script peddlershop() { return {"peddlershop.php", {{"check", check}, {"refresh", refresh}, {"buy", buy}}}; }

}  // namespace localserver
