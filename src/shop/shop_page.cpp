/*
 * Turns the server's answers about shops into the plain structs that the screens draw from.
 * ShopPage::of builds a whole page in one pass: tabs, goods sorted by their `no`, and, if the
 * stock can be renewed, one extra cell put in front of them. ShopDoor::of picks the first shop
 * from what a screen asks for, and ShopTab::door leads on from there, handing over the pairs of
 * the previous door. Nothing here draws or sends requests.
 */
#include "shop/shop_page.h"

#include "server/master_rows.h"
#include "shell/words.h"
#include "windows/quest_detail.h"

namespace {

constexpr int mostTabs = 50;

// A missing `flag` counts as open, and a missing `tname` leaves the name as label. `add` stays
// absent when not given, which ShopTab::door tells apart from an empty text.
ShopTab tabOf(const Value& row) {
    std::string name = row["name"].text("");
    return {.key = row["key"].text(""),
            .name = name,
            .label = row["tname"].text(name),
            .php = row["php"].text(""),
            .isOpen = row["flag"].num(1) != 0,
            .add = row["add"].text()};
}

std::vector<ShopTab> tabsOf(const Value& tabs) {
    std::vector<ShopTab> all;
    // The tabs come keyed "1" to "50". A gap is skipped and doesn't end the search, so "1", "2"
    // and "5" give three tabs in that order.
    for (int place = 1; place <= mostTabs; place++)
        if (const Value& row = tabs[std::to_string(place)]; !row.isAbsent()) all.push_back(tabOf(row));
    return all;
}

// Numbers by value, texts sign by sign.
bool isBefore(const Value& one, const Value& other) {
    if (one.isText() && other.isText()) return one.text("") < other.text("");
    return one.num(0) < other.num(0);
}

// Takes rows from a list and from an object alike; the keys of an object are dropped. The sort is
// stable, so rows with the same `no` keep the order they came in.
std::vector<Value> rowsOf(const Value& list) {
    std::vector<Value> rows = list.items();
    for (const auto& [key, row] : list.members())
        rows.push_back(row);
    std::ranges::stable_sort(rows, isBefore, [](const Value& row) { return row["no"]; });
    return rows;
}

std::optional<Price> refreshOf(const Value& reply) {
    using enum Price::Currency;
    for (auto [field, currency] :
         {std::pair{"refreshGem", gem}, {"refreshCoin", coin}, {"refreshPoint", point}})
        if (auto amount = reply[field].num()) return Price{currency, *amount};
    return std::nullopt;
}

}  // namespace

ShopDoor ShopDoor::of(const Value& post) {
    std::string page = post["startPage"].text("");
    if (page == "rareshop") return {"rare", "peddlershop.php"};
    if (page == "crusade") return {"crusade", "store_crusade.php"};
    // An ordeal needs both its type and its number; with one missing the plain store opens.
    if (page != "ordeal" || !post.has("ordtype") || !post.has("ordno")) return {};
    std::string type = post["ordtype"].text(""), no = post["ordno"].text("");
    // Type 2 and number 5 give the key "ordeal_2_5" and the pairs "&ordtype@2&ordno@5".
    return {"ordeal_" + type + "_" + no, "store_ordeal.php", "&ordtype@" + type + "&ordno@" + no};
}

ShopDoor ShopTab::door(const ShopDoor& from) const {
    if (php.empty()) return {key, "store.php"};
    // An `add` that is given but empty clears the pairs of the last shop; only an absent one keeps
    // them.
    return {key, php + ".php", add.value_or(from.addSQL)};
}

Price Price::of(const Value& row) {
    using enum Price::Currency;
    // With gem 0 and coin 30 the price is 30 coins. If none is above 0 it is gold, and a missing
    // `price` makes that 0.
    for (auto [field, currency] : {std::pair{"gem", gem}, {"coin", coin}, {"point", point}})
        if (double amount = row[field].num(0); amount > 0) return {currency, amount};
    return {gold, row["price"].num(0)};
}

Product Product::of(const Value& row) {
    int no = row["no"].whole();
    // Only a `flag` of exactly 1 is on sale. A master sent with the row goes before the one looked
    // up by number.
    return {.no = no,
            .qty = row["qty"].num(1),
            .isOnSale = row["flag"].whole() == 1,
            .price = Price::of(row),
            .thumImg = row["thumImg"].text(""),
            .master = row.has("master") ? row["master"] : getITEMMASTER(no)};
}

ShopPage ShopPage::of(const Value& reply) {
    ShopPage page = {.tabs = tabsOf(reply["tab"]),
                     .limit = reply["limit"].text(""),
                     .endTime = reply["endTime"].num(),
                     .pointName = reply["pointName"].text("ポイント"),
                     .evNo = reply["evNo"].whole(),
                     .refresh = refreshOf(reply),
                     .time_txt = reply["time_txt"].num(0)};
    if (reply.has("point")) page.point = reply["point"].num(0);
    for (const Value& row : rowsOf(reply["list"]))
        page.products.push_back(Product::of(row));
    // Without goods there is no cell for new stock, though page.refresh stays set. The cell goes
    // in after the sorting, so it is first whatever numbers the goods have.
    if (!page.refresh || page.products.empty()) return page;
    page.products.insert(page.products.begin(), {.isRefresh = true,
                                                 .price = *page.refresh,
                                                 .thumImg = "image/ui/shop/reloadThum.png",
                                                 .master = Value::object({{"name", "商品の更新"}})});
    return page;
}

std::string ShopPage::icon(Price::Currency currency) const {
    switch (currency) {
        case Price::Currency::gem:
            return "image/ui/general/icon_gem.png";
        case Price::Currency::coin:
            return "image/ui/general/icon_crusadeCoin.png";
        case Price::Currency::gold:
            return "image/ui/general/icon_gold.png";
        case Price::Currency::point:
            break;
    }
    // Points belong to an event, so their icon is chosen by evNo and not by a fixed path.
    return pointsIcon(evNo);
}

std::string ShopPage::word(Price::Currency currency) const {
    switch (currency) {
        case Price::Currency::gem:
            return getWord("gem");
        case Price::Currency::coin:
            return getWord("crusadeCoin");
        case Price::Currency::gold:
            return getWord("money");
        case Price::Currency::point:
            break;
    }
    return pointName;
}
