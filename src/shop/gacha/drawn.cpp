/*
 * Uses a draw's reply twice: once to store what was won on the device, once to build the lists
 * that the reveal plays from.
 */
#include "shop/gacha/drawn.h"

#include "server/local_store.h"

void keepDrawn(const Value& reply) {
    if (reply["get"].empty()) return;
    for (const Value& entry : reply["equips"].items())
        if (entry.has("equip")) saveEquip(entry["equip"]);
    for (const Value& item : reply["item"].items())
        if (item.has("no") && item.has("qty")) addItem(item["no"].whole(), item["qty"].whole());
}

Value revealPost(const Value& reply) {
    Value all = Value::list(), fresh = Value::list(), presents = Value::list();
    // `getItem` and `getItemPresent` grow together, so one index means the same draw in both;
    // `getItemNew` is shorter when some items aren't new.
    for (const Value& drawn : reply["get"].items()) {
        all.push(drawn["no"]);
        if (drawn["new"].whole() == 1) fresh.push(drawn["no"]);
        presents.push(drawn["present"].whole() == 1 ? 1 : 0);
    }
    return Value::object({{"getItem", all}, {"getItemNew", fresh}, {"getItemPresent", presents}});
}
