/*
 * Turns a given thing into a name and a picture. A table decides whether its type is a currency;
 * what isn't found there is looked up as an item by number. Name and icon both test the currency
 * first, because such an entry needs no item number.
 */
#include "home/goods.h"

#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/item_thumb.h"

namespace {

struct Currency {
    const char *type, *word, *icon;
};

// Free gems look and read like other gems. "vip" has no word here, since nameOf() takes its name
// from the text data.
constexpr Currency currencies[] = {{"stamina", "stamina", "general/icon_stamina"},
                                   {"money", "gold", "general/icon_gold"},
                                   {"gem", "gem", "general/icon_gem"},
                                   {"gemfree", "gem", "general/icon_gem"},
                                   {"exp", "exp", "general/team_exp"},
                                   {"vip", "", "home/vip"}};

constexpr const char* unknown = "???";

// Null means that the type is no currency, and callers use it as that answer.
const Currency* currencyOf(const std::string& type) {
    for (const Currency& each : currencies)
        if (type == each.type) return &each;
    return nullptr;
}

std::string nameOf(const Currency& currency) {
    constexpr int vipPoints = 10030;
    // One side is made a std::string so that the characters are compared, not the pointers.
    if (currency.type == std::string("vip")) return getTextData(vipPoints);
    std::string word = getWord(currency.word);
    return currency.type == std::string("exp") ? getWord("team") + word : word;
}

}  // namespace

Goods Goods::of(const Value& entry) {
    // `t` wins if an entry has both. Missing members give an empty type and zeros, which name()
    // shows as unknown.
    return {.type = entry[entry.has("t") ? "t" : "type"].text(""),
            .no = entry["no"].whole(),
            .qty = entry["qty"].num(0)};
}

bool Goods::isCurrency() const { return currencyOf(type); }

std::string Goods::name() const {
    if (const Currency* currency = currencyOf(type)) return nameOf(*currency);
    return type == "info" || no == 0 ? unknown : getITEMMASTER(no)["name"].text(unknown);
}

Ref<DisplayObject> addGoodsIcon(const Ref<Group>& parent, const Goods& goods, double x, double y,
                                double width, std::optional<double> pieces) {
    const Currency* currency = currencyOf(goods.type);
    if (currency || goods.type == "info" || goods.no == 0) {
        std::string file = currency ? "image/ui/" + std::string(currency->icon) : "image/document/item/none";
        auto icon = setImage(parent, file + ".png", x, y);
        scaleToWidth(icon, width);
        return icon;
    }
    auto thumb = makeItemThum(parent, x, y, goods.no, {.qty = pieces});
    // The frame is taken as 50 wide, so a width of 40 gives a scale of 0.8.
    thumb->xScale = thumb->yScale = width / 50;  // of its frame
    return thumb;
}
