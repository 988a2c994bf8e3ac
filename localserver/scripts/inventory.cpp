/*
 * Changes what a player carries: hammers raise a piece of equipment, items and equipment are sold
 * for gold, and the places where an item drops can be looked up. Requests name several things in
 * one string, with dashes between entries and stars inside them. Stacked items are counted by item
 * number, while each piece of equipment is a row with its own id, so the two are sold in different
 * ways.
 */
#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/ordeals.h"
#include "localserver/scripts.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

// Compared with the item number divided by 10000: 26010001 gives 2601.
constexpr int hammer = 2601;  // the kind of item that gives proficiency

// Room for more equipment.
Value expand(Call& call) {
    constexpr int price = 50, step = 5, most = 300;
    int room = call.player.equipMax, left = call.player.gems() - price;
    if (room + step > most) return refuse("max");
    Value reply = call.player.payGems(price) ? ok() : refuse("gem");
    call.player.equipMax += step;
    reply.set("bequipMax", room);
    reply.set("aequipMax", room + step);
    reply.set("gem", left);  // the client works out the price from it, so it may be below 0
    return reply;
}

// "26010001*3-26010002*1": hammers for one piece.
Value levelUp(Call& call) {
    Value equip = call.own.equip(call.whole("eqid")), used = Value::list();
    if (equip.isAbsent()) return refuse("error");
    // The cap depends on the player's level, not on the piece.
    if (equip["lv"].whole() >= proficiencyCap(call.world.content, call.player.lv))
        return refuseSaying("最大レベルです");
    int exp = 0, before = equip["lv"].whole();
    for (const std::string& entry : split(call.text("use"), '-')) {
        std::vector<std::string> pair = split(entry, '*');
        // had is read before the hammers are taken, because the client is shown the quantity
        // before and after.
        int no = wholeNumber(pair[0]), qty = wholeNumber(pair.back()), had = call.own.qty(no);
        if (pair.size() != 2 || no / 10000 != hammer || qty < 0 || qty > 9999) return refuse("error");
        if (!call.own.take(no, qty)) return refuse("qty");
        exp += call.world.content.item(no)["value"].whole() * qty;
        used.push(Value::object({{"no", no}, {"bqty", had}, {"aqty", had - qty}}));
    }
    // Entries with quantity 0 pass the loop, so a request made up of those ends here.
    if (!exp) return refuse("qty");
    equip = addProficiency(call, equip, exp);
    countTask(call, Task::growth);
    countTask(call, Task::hammer);
    // The reply groups pieces by the hero who wears them; "-1" stands for a piece that nobody
    // wears.
    int wearer = equip["heroNo"].whole();
    Value grown = Value::object(
        {{"bLv", before}, {"aLv", equip["lv"]}, {"getexp", exp}, {"no", equip["no"]}, {"equip", equip}});
    return ok({{"equiplv", Value::object({{wearer ? std::to_string(wearer) : "-1",
                                           Value::object({{equip["id"].text(""), grown}})}})},
               {"item", used}});
}

// Sells one entry of the list; gives the gold, or the word that says why not.
struct Sale {
    // Exactly one of the two matters: an empty refusal means that the sale went through and gold
    // counts.
    int gold = 0;
    std::string refusal = {};
};

Sale sell(Call& call, const std::vector<std::string>& entry, bool isEquip, Value& left) {
    int id = wholeNumber(entry[0]), no = wholeNumber(entry[1]), qty = wholeNumber(entry[2]);
    // Half the listed price, rounded down: 25 gives 12. A price of 1 gives 0, and such an item
    // can't be sold.
    int price = call.world.content.item(no)["price"].whole() / 2;
    if (price <= 0 || qty <= 0 || qty > 99999) return {.refusal = "error"};
    if (!isEquip) {
        if (!call.own.take(no, qty)) return {.refusal = "qty"};
        // left is keyed by item number for stacked items, but by row id for equipment further
        // down.
        left.set(std::to_string(no), call.own.qty(no));
        return {price * qty};
    }
    Value equip = call.own.equip(id);
    // The price was looked up by the number that the client sent, so it must be the number of the
    // row. Otherwise a cheap piece could be sold at the price of a dear one.
    if (equip.isAbsent() || equip["no"].whole() != no || qty != 1) return {.refusal = "qty"};
    // A worn piece has to be taken off first, or its hero would refer to a row that is gone.
    if (equip["heroNo"].whole()) return {.refusal = "equip"};
    call.own.remove(equip);
    left.set(std::to_string(id), 0);
    return {price};
}

// "345*20001*1-346*20002*1": row id, item number, quantity.
Value sellAll(Call& call) {
    int before = call.player.money;
    Value left = Value::object();
    for (const std::string& part : split(call.text("list"), '-')) {
        std::vector<std::string> entry = split(part, '*');
        if (entry.size() != 3) return refuse("error");
        // type holds for the whole list, so one request can't mix equipment with other items.
        Sale sale = sell(call, entry, call.text("type") == "eq", left);
        if (!sale.refusal.empty()) return refuse(sale.refusal);
        call.player.money += sale.gold;
    }
    return ok({{"bgold", before}, {"agold", call.player.money}, {"aqty", left}});
}

// Where else an item can be found, beside the stages that its master names.
Value otherPlaces(Call& call) {
    std::vector<Value> places = ordealsWith(call, call.whole("no"));
    // Without other places the list is left out of the reply, not sent empty.
    return places.empty() ? ok() : ok({{"list", Value::list(places)}});
}

}  // namespace

Script inventory() {
    return {"inventory.php",
            {
                {"equipmax", expand},
                {"lvupeq", levelUp},
                {"sell", sellAll},
                {"checkDropEx", otherPlaces},
            }};
}

}  // namespace localserver
