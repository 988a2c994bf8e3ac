/*
 * Shows, renews and sells the stock that a player finds in a shop. A drawn stock lies in the
 * player's notes under the shop's key, together with the time it ends; stockOf() is the one way to
 * it and draws again as soon as that time no longer fits the clock. shopPage() and buyFromShop()
 * go through it, while refreshShop() takes payment, throws the record away and lets shopPage()
 * draw the next one. The merchant's shop, "rare", must pass isMerchantHere() before its stock is
 * touched.
 */
#include "localserver/shops.h"

#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/ordeals.h"

namespace localserver {

namespace {

// Each festival has a shop of its own, "ordeal_2_3", with the same goods.
int festivalOf(const std::string& key) {
    // 0 means that the key belongs to no festival, and callers use it as "no". Both conditions
    // count: a key with the prefix but without exactly two numbers is an ordinary one.
    std::vector<int> numbers = numbersIn(key);
    return key.starts_with("ordeal_") && numbers.size() == 2 ? ordealNo(numbers[0], numbers[1]) : 0;
}

const Value& shopOf(Call& call, const std::string& key) {
    return call.world.content.page("shops")[festivalOf(key) ? "ordeal" : key];
}

constexpr std::int64_t hour = 3600;
constexpr std::array changeHours = {8, 12, 16};

// When the stock changes next: at 8, 12 and 16 o'clock.
std::int64_t nextChange(std::int64_t now) {
    // Works with offsets from the midnight that began the day. At 8:00 sharp the answer is 12:00,
    // as an end that has been reached no longer counts. At 17:00 the loop finds nothing, and 24 +
    // 8 hours give 8:00 tomorrow.
    std::int64_t midnight = dayAfter(now) - 24 * hour;
    for (int at : changeHours)
        if (now < midnight + at * hour) return midnight + at * hour;
    return midnight + (24 + changeHours[0]) * hour;
}

std::int64_t merchantUntil(Call& call) { return std::int64_t(call.player.notes["merchantUntil"].num(0)); }

// The merchant's goods last as long as he does and ignore the three daily changes.
std::int64_t endOfStock(Call& call, const std::string& key) {
    return key == "rare" ? merchantUntil(call) : nextChange(call.world.now());
}

// Goods of the shop that suit the party's level, in a random order.
Value drawStock(Call& call, const Value& shop) {
    std::vector<Value> goods;
    for (const Value& product : shop["goods"].items())
        if (product["level"].whole() <= call.player.lv) goods.push_back(product);
    Value stock = Value::list();
    // Each pick leaves the list, so one entry of the goods can't fill two places. With fewer goods
    // than places the stock is just shorter.
    while (!goods.empty() && int(stock.size()) < shop["places"].whole()) {
        auto pick = goods.begin() + call.world.draws.between(0, int(goods.size()) - 1);
        Value product = *pick;
        // The level was needed for the choice only. Flag 1 means on sale; buyFromShop() sets it to
        // 0.
        product.remove("level");
        product.set("flag", 1);
        stock.push(product);
        goods.erase(pick);
    }
    return stock;
}

// It would end at another time: it is over, or the clock has been set back.
bool isStockOver(Call& call, const std::string& key) {
    return call.player.notes["shops"][key]["until"].num(0) != double(endOfStock(call, key));
}

// The reference leads into the player's notes, so a change to it, such as a sold flag, is still
// there at the next visit. A first visit has no record: its end reads as 0, differs from the real
// one, and a stock is drawn.
Value& stockOf(Call& call, const std::string& key) {
    Value& record = call.player.notes.member("shops").member(key);
    if (isStockOver(call, key))
        record =
            Value::object({{"until", endOfStock(call, key)}, {"stock", drawStock(call, shopOf(call, key))}});
    return record.member("stock");
}

Value tabs(Call& call, const std::string& current) {
    Value tabs = Value::object();
    // A festival's own tab comes first as "1" and moves the others to "2" and on. The shared entry
    // "ordeal" is skipped below, as it has the goods of all festivals but is no shop to open by
    // itself.
    if (int festival = festivalOf(current)) {
        const Value& quest = call.world.content.table("ordeals")[festival];
        std::vector<int> numbers = numbersIn(current);
        tabs.set("1", Value::object({{"key", current},
                                     {"name", quest["points"].text("") + "交換所"},
                                     {"php", "store_ordeal"},
                                     {"flag", 1},
                                     {"add", "&ordtype@" + std::to_string(numbers[0]) + "&ordno@" +
                                                 std::to_string(numbers[1])}}));
    }
    for (const auto& [key, shop] : call.world.content.page("shops").members())
        if (key != "ordeal")
            tabs.set(std::to_string(tabs.size() + 1),
                     Value::object({{"key", key},
                                    {"name", shop["name"]},
                                    {"tname", shop["tab"].text(shop["name"].text(""))},
                                    {"php", shop["php"]},
                                    {"flag", key != "rare" || isMerchantHere(call) ? 1 : 0}}));
    return tabs;
}

// The word that says what is missing, "" when it is paid.
std::string pay(Call& call, const std::string& key, const Value& product) {
    // The first price that isn't 0 decides, in the order points, gems, coins, money; a product
    // with both gems and money costs gems only. When something is missing, the points and coins
    // handled here stay untouched.
    Player& player = call.player;
    if (int points = product["point"].whole()) {
        int festival = festivalOf(key);
        if (ordealPoints(player, festival) < points) return "point";
        addOrdealPoints(player, festival, -points);
        return "";
    }
    if (int gems = product["gem"].whole()) return player.payGems(gems) ? "" : "gem";
    if (int coins = product["coin"].whole()) {
        if (player.crusadeCoin < coins) return "coin";
        player.crusadeCoin -= coins;
        return "";
    }
    return player.payMoney(product["price"].whole()) ? "" : "money";
}

}  // namespace

bool isMerchantHere(Call& call) {
    // The end must lie ahead, but by no more than his whole stay. With 3600 seconds left he is
    // here; with 3601 the clock must have gone back, and he counts as away.
    std::int64_t left = merchantUntil(call) - call.world.now();
    return left > 0 && left <= merchantStay;  // a clock can be set back
}

Value shopPage(Call& call, const std::string& key) {
    const Value& shop = shopOf(call, key);
    Value reply = ok({{"tab", tabs(call, key)}, {"list", Value::list()}, {"limit", ""}});
    // While he is away the page still opens, with its tabs and an empty list.
    if (key == "rare" && !isMerchantHere(call)) return reply;
    reply.set("list", stockOf(call, key));
    if (key == "rare") reply.set("endTime", merchantUntil(call) - call.world.now());
    for (const char* price : {"refreshGem", "refreshCoin", "refreshPoint"})
        if (shop.has(price)) reply.set(price, shop[price]);
    if (int festival = festivalOf(key)) {
        reply.set("point", ordealPoints(call.player, festival));
        reply.set("pointName", call.world.content.table("ordeals")[festival]["points"]);
        reply.set("evNo", festival % 100);
    }
    reply.set("time_txt", endOfStock(call, key));
    return reply;
}

Value refreshShop(Call& call, const std::string& key) {
    const Value& shop = shopOf(call, key);
    if (key == "rare" && !isMerchantHere(call)) return refuseSaying("旅商人は出発しました");
    Value price = Value::object(
        {{"gem", shop["refreshGem"]}, {"coin", shop["refreshCoin"]}, {"point", shop["refreshPoint"]}});
    // Nobody pays for new goods that have come by themselves while he looked at the old ones.
    std::string missing = isStockOver(call, key) ? "" : pay(call, key, price);
    if (!missing.empty()) return refuse(missing);
    // Without its record the stock counts as over, so shopPage() draws a new one. This has to
    // follow the payment, or a refused player would lose his old goods.
    call.player.notes.member("shops").remove(key);
    Value reply = shopPage(call, key);
    if (shop.has("refreshCoin")) reply.set("crusadeCoin", call.player.crusadeCoin);
    if (shop.has("refreshGem")) reply.set("gem", call.player.gems());
    return reply;
}

Value buyFromShop(Call& call, const std::string& key) {
    if (key == "rare" && !isMerchantHere(call)) return refuseSaying("旅商人は出発しました");
    // If the stock ended while the player was looking, new goods are drawn here, and the request
    // is compared with those.
    Value& stock = stockOf(call, key);
    for (std::size_t place = 0; place < stock.size(); place++) {
        Value product = stock[place];
        int no = product["no"].whole(), qty = product["qty"].whole(1);
        // The request names goods by number and quantity, not by place.
        if (no != call.whole("no") || qty != call.whole("q")) continue;
        if (product["flag"].whole() != 1) return refuse("already");
        if (isEquipment(no) && call.own.equipCount() >= call.player.equipMax)
            return refuseSaying("装備所持数を超えています。\n売却か拡張を行って下さい。");
        // Paying comes after the checks for sold goods and for room, so neither refusal costs
        // anything. Only then is the place marked as sold and the item given.
        if (std::string missing = pay(call, key, product); !missing.empty()) return refuse(missing);
        stock.item(place).set("flag", 0);
        Value given = giveItem(call, no, qty);
        countTask(call, Task::buy);
        Value reply = ok({{"no", no},
                          {"qty", qty},
                          {"money", call.player.money},
                          {"gem", call.player.gems()},
                          {"crusadeCoin", call.player.crusadeCoin}});
        if (!given.has("equip")) return reply;
        reply.set("id", given["equip"]["id"]);
        reply.set("equip", given["equip"]);
        return reply;
    }
    // Nothing in the stock matches: it has changed since the page was sent, and nothing has been
    // paid.
    return refuseSaying("商品が入れ替わりました");
}

}  // namespace localserver
