#include "localserver/scripts.h"

namespace localserver {

namespace {

const Value& packNumber(Call& call, int id) {
    static const Value none;
    for (const Value& pack : call.world.content.page("gemshop")["packs"].items())
        if (pack["id"].whole() == id) return pack;
    return none;
}

int timesBought(Call& call, int id) { return call.player.notes["packsBought"][std::to_string(id)].whole(); }

// The first purchase of all has a bonus, whatever the pack.
int gemsOf(Call& call, const Value& pack) {
    bool isFirst = call.player.notes["packsBought"].empty();
    return pack["defGem"].whole() + pack["bonus"].whole() + (isFirst ? pack["firstBonus"].whole() : 0);
}

// Every yen is a point; everybody begins at level 1.
Value vipOf(Call& call) {
    const Value::Items& needs = call.world.content.page("gemshop")["vipPoints"].items();
    int points = call.player.notes["vipPoint"].whole();
    std::size_t level = 0;
    while (level < needs.size() && points >= needs[level].whole())
        level++;
    int next = level < needs.size() ? needs[level].whole() - points : 0;
    return Value::object({{"vipLevel", level + 1}, {"vipPoint", points}, {"vipNext", next}});
}

Value check(Call& call) {
    Value shop = Value::list();
    for (Value pack : call.world.content.page("gemshop")["packs"].items()) {
        int bought = timesBought(call, pack["id"].whole());
        if (bought && pack["once"].whole()) continue;
        if (!call.player.notes["packsBought"].empty()) pack.set("firstBonus", 0);
        pack.set("totalGem", gemsOf(call, pack));
        shop.push(pack);
    }
    Value vip = vipOf(call);
    return ok({{"shop", shop},
               {"vipLevel", vip["vipLevel"]},
               {"vipPoint", vip["vipPoint"]},
               {"vipNext", vip["vipNext"]}});
}

int credit(Call& call, const Value& pack) {
    int gems = gemsOf(call, pack);
    std::string id = pack["id"].text("");
    Player& player = call.player;
    player.gem += gems;
    player.notes.set("vipPoint", player.notes["vipPoint"].whole() + pack["price"].whole());
    player.notes.member("packsBought").set(id, timesBought(call, pack["id"].whole()) + 1);
    return gems;
}

// The pack that was paid for; absent when the store still waits for the money, or sells no such pack.
Value packPaid(Call& call, const Value& receipt) {
    std::string text = decodePercent(receipt["data"].text(""));  // encoded once more by its sender
    replaceAll(text, "*", "_");
    Value told = Value::parse(text);
    if (told["purchaseState"].whole() != 0) return {};
    for (const Value& pack : call.world.content.page("gemshop")["packs"].items())
        if (told.has("productId") && pack["pid"] == told["productId"]) return pack;
    return told.has("productId") ? Value() : packNumber(call, receipt["inappid"].whole());
}

// Credits what the store has reported and the player hasn't received yet: each receipt once.
Value recheck(Call& call) {
    Database& state = *call.world.state;
    int only = call.whole("inappid"), gems = 0;
    auto receipts = state.rows(R"(SELECT pid, inappid, data FROM products
                                  WHERE mid = ? AND "case" = 1 AND credited = 0 AND (? < 0 OR inappid = ?))",
                               {call.player.id, only, only});
    for (const Value& receipt : receipts) {
        Value pack = packPaid(call, receipt);
        if (pack.isAbsent()) continue;
        gems += credit(call, pack);
        state.run("UPDATE products SET credited = 1 WHERE pid = ?", {receipt["pid"]});
    }
    return gems ? ok({{"gem", gems}}) : Value::object({{"result", "none"}});
}

Value purchaseStarted(Call&) { return ok(); }

}  // namespace

Script gemshop() {
    return {"gemshop.php", {{"check", check}, {"recheck", recheck}, {"storeCheckStart", purchaseStarted}}};
}

}  // namespace localserver
