#include "home/present.h"

#include "server/local_store.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/words.h"
#include "ui/item_thumb.h"

namespace {

struct Currency {
    const char *type, *name, *icon;
};

constexpr Currency currencies[] = {{"stamina", "stamina", "icon_stamina"},
                                   {"money", "gold", "icon_gold"},
                                   {"gem", "gem", "icon_gem"},
                                   {"gemfree", "gem", "icon_gem"},
                                   {"exp", "exp", "team_exp"}};

const Currency* currencyOf(const std::string& type) {
    for (const Currency& each : currencies)
        if (type == each.type) return &each;
    return nullptr;
}

std::string nameOf(const Currency& currency) {
    std::string word = getWord(currency.name);
    return currency.type == std::string("exp") ? getWord("team") + word : word;
}

std::string itemName(int no) { return getITEMMASTER(no)["name"].text(""); }

Present presentOf(const Value& row) {
    return {.id = row["id"].whole(),
            .type = row["type"].text(""),
            .no = row["no"].whole(),
            .qty = row["qty"].num(0),
            .addname = row["addname"].text(""),
            .text = row["text"].text(""),
            .viewlimit = row["viewlimit"].text(""),
            .getTime = row["getTime"].text("")};
}

}  // namespace

std::string Present::name() const {
    std::string words;
    if (const Currency* currency = currencyOf(type))
        words = nameOf(*currency) + " ×" + numberText(qty);
    else if (no != 0)
        words = itemName(no);
    return words.empty() ? words : words + addname;
}

std::vector<Present> presentsOf(const Value& reply) {
    std::vector<Present> presents;
    const Value& rows = reply["present"];
    if (reply.has("none")) return presents;
    for (const Value& row : rows.items())
        presents.push_back(presentOf(row));
    for (const auto& [key, row] : rows.members())
        presents.push_back(presentOf(row));
    std::erase_if(presents, [](const Present& present) { return present.isEmpty(); });
    std::ranges::stable_sort(presents, std::greater(), &Present::id);
    return presents;
}

std::vector<Received> receivedOf(const Value& reply) {
    std::vector<Received> lines;
    for (const char* type : {"stamina", "money", "gem"})
        if (auto amount = reply["player"][type].num())
            lines.push_back({type, 0, nameOf(*currencyOf(type)), *amount});
    for (const Value& entry : reply["equips"].items()) {
        int no = entry["equip"]["no"].whole();
        lines.push_back({"item", no, itemName(no), 1});
    }
    for (const Value& item : reply["items"].items())
        lines.push_back({"item", item["no"].whole(), itemName(item["no"].whole()), item["qty"].num(0)});
    return lines;
}

void keepReceived(const Value& reply) {
    for (const Value& entry : reply["equips"].items()) {
        Value equip = entry["equip"];
        equip.set("id", entry["id"]);
        saveEquip(equip);
    }
    for (const Value& item : reply["items"].items())
        addItem(item["no"].whole(), item["qty"].whole());
}

Ref<DisplayObject> addGoodsIcon(const Ref<Group>& parent, const std::string& type, int no, double x, double y,
                                double width, std::optional<double> qty) {
    if (const Currency* currency = currencyOf(type)) {
        auto icon = setImage(parent, "image/ui/general/" + std::string(currency->icon) + ".png", x, y);
        scaleToWidth(icon, width);
        return icon;
    }
    auto thumb = makeItemThum(parent, x, y, no, {.qty = qty});
    thumb->xScale = thumb->yScale = width / 50;  // of its frame
    return thumb;
}
