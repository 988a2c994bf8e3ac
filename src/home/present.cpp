/*
 * Turns the server's answers about presents into values for the screen and into rows for the
 * device's tables. Reading a list gives presents that can be shown, sorted by id; reading a
 * receipt gives lines for a popup, while keepReceived stores the equipment and items of the same
 * receipt.
 */
#include "home/present.h"

#include "server/local_store.h"

namespace {

Present presentOf(const Value& row) {
    return {.id = row["id"].whole(),
            .goods = Goods::of(row),
            .addname = row["addname"].text(""),
            .text = row["text"].text(""),
            .viewlimit = row["viewlimit"].text(""),
            .getTime = row["getTime"].text("")};
}

}  // namespace

std::string Present::name() const {
    if (goods.isCurrency()) return goods.name() + " ×" + numberText(goods.qty) + addname;
    // Goods number 0 gives an empty name, and with it a present that isEmpty() sorts out.
    return goods.no == 0 ? "" : goods.name() + addname;
}

std::vector<Present> presentsOf(const Value& reply) {
    std::vector<Present> presents;
    const Value& rows = reply["present"];
    if (reply.has("none")) return presents;
    // The rows may come as a list or as an object with keys; both loops run, and the keys are
    // dropped.
    for (const Value& row : rows.items())
        presents.push_back(presentOf(row));
    for (const auto& [key, row] : rows.members())
        presents.push_back(presentOf(row));
    std::erase_if(presents, [](const Present& present) { return present.isEmpty(); });
    // Higher ids go first: 7, 12, 9 become 12, 9, 7.
    std::ranges::stable_sort(presents, std::greater(), &Present::id);
    return presents;
}

std::vector<Goods> receivedOf(const Value& reply) {
    std::vector<Goods> lines;
    // A kind that the answer doesn't name gives no line.
    for (const char* type : {"stamina", "money", "gem", "exp"})
        if (auto amount = reply["player"][type].num()) lines.push_back({type, 0, *amount});
    for (const Value& entry : reply["equips"].items())
        lines.push_back({"item", entry["equip"]["no"].whole(), 1});
    for (const Value& item : reply["items"].items())
        lines.push_back({"item", item["no"].whole(), item["qty"].num(0)});
    return lines;
}

void keepReceived(const Value& reply) {
    for (const Value& entry : reply["equips"].items()) {
        // A copy, so that the id, which stands beside the equipment in the answer, can be put into
        // the row before it is saved.
        Value equip = entry["equip"];
        equip.set("id", entry["id"]);
        saveEquip(equip);
    }
    for (const Value& item : reply["items"].items())
        addItem(item["no"].whole(), item["qty"].whole());
}
