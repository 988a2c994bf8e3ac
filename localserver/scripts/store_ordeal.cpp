#include "localserver/ordeals.h"
#include "localserver/scripts.h"
#include "localserver/shops.h"

namespace localserver {

namespace {

// The key goes by the numbers, not by their spelling: "02" is no other shop with a stock of its own.
std::string keyOf(Call& call) {
    return "ordeal_" + std::to_string(call.whole("ordtype")) + "_" + std::to_string(call.whole("ordno"));
}

bool isThere(Call& call) {
    const Value& quest =
        call.world.content.table("ordeals")[ordealNo(call.whole("ordtype"), call.whole("ordno"))];
    return !quest["points"].text("").empty();
}

Value check(Call& call) { return isThere(call) ? shopPage(call, keyOf(call)) : refuse("error"); }
Value refresh(Call& call) { return isThere(call) ? refreshShop(call, keyOf(call)) : refuse("error"); }
Value buy(Call& call) { return isThere(call) ? buyFromShop(call, keyOf(call)) : refuse("error"); }

}  // namespace

Script storeOrdeal() { return {"store_ordeal.php", {{"check", check}, {"refresh", refresh}, {"buy", buy}}}; }

}  // namespace localserver
