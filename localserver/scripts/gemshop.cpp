/*
 * Shows the gem packs on sale and credits those that were paid for. Buying itself happens
 * elsewhere: recheck takes the paid packs and adds gems, points and a purchase count to the
 * player. The shop list later reads that count to hide packs sold once, and the points give the
 * VIP level.
 */
#include "localserver/receipts.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

int timesBought(Call& call, int id) { return call.player.notes["packsBought"][std::to_string(id)].whole(); }

int gemsOf(const Value& pack) {
    return pack["defGem"].whole() + pack["bonus"].whole() + pack["firstBonus"].whole();
}

// Every yen is a point; everybody begins at level 1.
Value vipOf(Call& call) {
    const Value::Items& needs = call.world.content.page("gemshop")["vipPoints"].items();
    int points = call.player.notes["vipPoint"].whole();
    std::size_t level = 0;
    // The list holds total points in rising order. With needs of 100 and 500, 300 points pass one
    // step: level 2, and 200 points to the next. Beyond the last step the rest is 0.
    while (level < needs.size() && points >= needs[level].whole())
        level++;
    int next = level < needs.size() ? needs[level].whole() - points : 0;
    return Value::object({{"vipLevel", level + 1}, {"vipPoint", points}, {"vipNext", next}});
}

Value check(Call& call) {
    Value shop = Value::list();
    bool isFirstBonusTaken = !orderWithFirstBonus(call).empty();
    for (Value pack : call.world.content.page("gemshop")["packs"].items()) {
        int bought = timesBought(call, pack["id"].whole());
        if (bought && pack["once"].whole()) continue;
        // Must come before gemsOf, or the total would still promise the bonus.
        if (isFirstBonusTaken) pack.set("firstBonus", 0);
        pack.set("totalGem", gemsOf(pack));
        shop.push(pack);
    }
    Value vip = vipOf(call);
    return ok({{"shop", shop},
               {"vipLevel", vip["vipLevel"]},
               {"vipPoint", vip["vipPoint"]},
               {"vipNext", vip["vipNext"]}});
}

int credit(Call& call, const Value& pack) {
    int gems = gemsOf(pack);
    std::string id = pack["id"].text("");
    Player& player = call.player;
    player.gem += gems;
    // The price is added as points one to one, which vipOf relies on.
    player.notes.set("vipPoint", player.notes["vipPoint"].whole() + pack["price"].whole());
    player.notes.member("packsBought").set(id, timesBought(call, pack["id"].whole()) + 1);
    return gems;
}

// Credits what was paid for and the player hasn't received yet: each receipt once.
Value recheck(Call& call) {
    int gems = 0;
    for (const Value& pack : takePaidPacks(call, call.whole("inappid")))
        gems += credit(call, pack);
    // gem is the sum just credited, not the player's balance.
    return gems ? ok({{"gem", gems}}) : Value::object({{"result", "none"}});
}

Value purchaseStarted(Call&) { return ok(); }

}  // namespace

Script gemshop() {
    return {"gemshop.php", {{"check", check}, {"recheck", recheck}, {"storeCheckStart", purchaseStarted}}};
}

}  // namespace localserver
