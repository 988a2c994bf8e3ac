/*
 * Binds the shared shop functions to the shop "store" and adds a sale of certain goods in one go.
 */
#include "localserver/scripts.h"
#include "localserver/shops.h"

namespace localserver {

namespace {

Value check(Call& call) { return shopPage(call, "store"); }
Value refresh(Call& call) { return refreshShop(call, "store"); }
Value buy(Call& call) { return buyFromShop(call, "store"); }

// The merchants take all goods for sale at once.
Value sellGoods(Call& call) {
    // Item numbers from 25010000 to 25019999 match, since the last four digits are divided away.
    constexpr int goods = 2501;
    Value sold = Value::list(), owned = call.own.items();
    for (const Value& item : owned.items()) {
        int no = item["no"].whole(), qty = item["qty"].whole();
        if (no / 10000 != goods || qty <= 0) continue;
        call.own.take(no, qty);
        // Half the price, rounded up over the whole stack: 3 at 15 make 45, and (45 + 1) / 2 = 23.
        call.player.money += (call.world.content.item(no)["price"].whole() * qty + 1) / 2;
        sold.push(Value::object({{"no", no}, {"qty", qty}, {"afterQty", 0}}));
    }
    if (sold.empty()) return Value::object({{"result", "NG"}, {"info", "nosell"}});
    return ok({{"sellItemName", "インゴット"}, {"list", sold}, {"money", call.player.money}});
}

}  // namespace

Script store() {
    return {"store.php", {{"check", check}, {"refresh", refresh}, {"buy", buy}, {"autosell", sellGoods}}};
}

}  // namespace localserver
