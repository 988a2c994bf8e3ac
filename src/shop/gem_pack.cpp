/*
 * Turns the rows of the shop's reply into GemPacks and puts their prices and amounts into words.
 * packsOf sends each row through GemPack::of, which takes the price from priceOf and the lines of
 * the confirmation from linesOf, and then sorts the packs. A price that is missing means that the
 * pack can't be bought, while 0 means that it is free, so the two must be kept apart.
 */
#include "shop/gem_pack.h"

#include "shell/words.h"
#include "shop/store_info.h"

namespace {

std::vector<std::pair<std::string, std::string>> linesOf(const Value& row) {
    std::vector<std::pair<std::string, std::string>> lines;
    for (const Value& pair : row["fixtext"].sequence())
        lines.emplace_back(pair[0].text(""), pair[1].text(""));
    // A row with "fixtext" brings its own lines, and nothing is made up from its amounts.
    if (row.has("fixtext")) return lines;
    auto add = [&](const std::string& label, const std::string& value) { lines.emplace_back(label, value); };
    double bonus = row["bonus"].num(0), firstBonus = row["firstBonus"].num(0);
    add("基本", gemsText(row["defGem"].num(0)));
    if (bonus > 0) add("おまけ", "＋" + number_format(bonus) + "個");
    if (firstBonus > 0) add("初回購入特典", gemsText(firstBonus));
    if (row.has("dailyBonus")) add(row["dailyDay"].text("") + "日間配布", gemsText(row["dailyBonus"].num(0)));
    return lines;
}

// The store's price wins over the row's. A product that the store doesn't list and whose row has
// no price either counts as 0.
std::optional<double> priceOf(const Value& row) {
    const StoreInfo& store = storeInfo();
    auto known =
        std::ranges::find(store.validProductList, row["pid"].text(""), &StoreProduct::productIdentifier);
    if (known != store.validProductList.end()) return known->price;
    return row.has("price") ? row["price"].num() : 0;
}

}  // namespace

std::string gemsText(double count) { return getWord("gem") + " " + number_format(count) + "個"; }

GemPack GemPack::of(const Value& row) {
    // Numbers other than 10 and 1 fall back to the standard look, so a new one from the server
    // still gives a row.
    int look = row["viewtype"].whole();
    return {.id = row["id"].whole(),
            .no = row["no"].whole(),
            .pid = row["pid"].text(""),
            .img = row["img"].text(""),
            .name = row["name"].text(""),
            .text = row["text"].text(""),
            .viewtype = look == 10  ? Look::featured
                        : look == 1 ? Look::compact
                                    : Look::standard,
            .once = row["once"].whole() == 1,
            .defGem = row["defGem"].num(0),
            .bonus = row["bonus"].num(0),
            .firstBonus = row["firstBonus"].num(0),
            .totalGem = row["totalGem"].num(0),
            .price = priceOf(row),
            .lines = linesOf(row)};
}

std::string GemPack::rowPrice() const {
    if (!price) return "購入できません";
    return *price > 0 ? "価格 ￥" + number_format(*price) : "無料でゲット！";
}

std::string GemPack::fullPrice() const {
    if (!price) return "購入できません";
    return *price > 0 ? "価格　￥" + number_format(*price) : "価格　無料！";
}

std::vector<GemPack> packsOf(const Value& reply) {
    std::vector<GemPack> packs;
    for (const Value& row : reply["shop"].sequence())
        packs.push_back(GemPack::of(row));
    // Stable, so packs with the same `no` keep the order of the reply.
    std::ranges::stable_sort(packs, {}, &GemPack::no);
    return packs;
}
