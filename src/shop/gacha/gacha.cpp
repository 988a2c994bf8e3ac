/*
 * Turns a server record into a Gacha and words the texts that depend on its currency and on the
 * chosen price. Prices, pictures and featured items pass through one helper first, since they may
 * arrive as text that holds JSON. The result is a plain value without ties to the record, so
 * screens can copy it and change their copy.
 */
#include "shop/gacha/gacha.h"

#include "engine/strings.h"
#include "shell/words.h"

#include <algorithm>

namespace {

constexpr std::string_view tickets = "99999";  // what a price in tickets names

// Some members come as JSON within the JSON.
Value unpacked(const Value& member) { return member.isText() ? Value::parse(member.text("")) : member; }

std::vector<Gacha::Price> pricesOf(const Value& table) {
    std::vector<Gacha::Price> prices;
    // The member names are the numbers of draws. A name that doesn't give a number above 0 is left
    // out.
    for (const auto& [count, entry] : table.members())
        if (int draws = Value(count).whole(); draws > 0)
            prices.push_back({.count = draws,
                              .qty = entry["qty"].num(0),
                              .isTicket = entry["no"].text("") == tickets,
                              .text = entry["text"].text("")});
    // By number of draws, so that a single draw, where there is one, leads the list and gets the
    // first button.
    std::ranges::sort(prices, {}, &Gacha::Price::count);
    return prices;
}

}  // namespace

Gacha Gacha::of(const Value& record) {
    // The clamp keeps gachatype within the enum: 7 from the server becomes 2, a ticket gacha.
    Gacha gacha = {.id = record["id"].whole(),
                   .title = record["title"].text(""),
                   .gachatype = Currency(std::clamp(record["gachatype"].whole(), 0, 2)),
                   .price = pricesOf(unpacked(record["price"])),
                   .free = record["free"].whole(),
                   .freeMax = record["freeMax"].whole(),
                   .freeCnt = record["freeCnt"].whole(),
                   .freeTime = record["freeTime"].num(0),
                   .limit = record["limit"].text(""),
                   .hasPickup = !record["pickup"].text("").empty()};
    Value banners = unpacked(record["img"]), pickup = unpacked(record["pickup"]);
    for (const Value& file : banners.items())
        gacha.img.push_back(file.text(""));
    for (const Value& no : pickup.items())
        gacha.pickup.push_back(no.whole());
    for (const Value& rate : record["provide"].items())
        gacha.provide.push_back({rate["name"].text(""), rate["par"].text("")});
    // The content comes as a list of pools; they are joined in their order, and an item that is in
    // two pools appears twice.
    for (const Value& pool : record["content"].items())
        for (const Value& no : pool.items())
            gacha.content.push_back(no.whole());
    return gacha;
}

std::string Gacha::question(const Price& one) const {
    std::string cost = "消費　　" + std::to_string(one.count) + "回　" + number_format(one.qty) +
                       getWord(gachatype == Currency::gem ? "gem" : "money");
    if (one.isTicket) cost = "チケットガチャ";
    if (isFree(one)) cost = "いまだけ無料！";
    return cost + "\n\nガチャを回しますか？";
}

// Goes by the gacha's currency and not by isTicket of the price: ten draws of a gem gacha are
// "ジェイルガチャ(10回)".
std::string Gacha::drawName(const Price& one) const {
    std::string paidWith = gachatype == Currency::gem      ? getWord("gem")
                           : gachatype == Currency::ticket ? "チケット"
                                                           : getWord("gold");
    return paidWith + "ガチャ(" + std::to_string(one.count) + "回)";
}

std::string withPresentWords(std::string text) {
    replaceAll(text, "ダイヤ", getWord("gem"));
    replaceAll(text, "ゴールド", getWord("money"));
    return text;
}
