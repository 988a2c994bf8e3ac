/*
 * Looks up master data and fills in what readers expect of it. Items come from the cache
 * `game.ITEMMASTER` or else from the table `itemMasters`, and pass through `completed` either way;
 * heroes come from `game.HEROMASTER` alone. The equipment level limit and the next experience goal
 * are read from `teamlv` at the player's present level, with a fallback when the value is missing.
 */
#include "server/master_rows.h"

#include "server/equip_type.h"
#include "shell/game_state.h"
#include "shell/small_files.h"
#include "text/rvt_text_data.h"

namespace {

constexpr int firstItemType = 1000;

Value unknownItem() { return Value::object({{"name", "アイテム"}}); }

Value completed(Value row) {
    int type = row["type"].whole();
    // Types below 1000 are equipment: 999 gives "equip", 1000 gives "item".
    row.set("typeName", type < firstItemType ? "equip" : "item");
    row.set("weaponType", checkEquipTypeName(type));
    // Stored back as a number, with 0 where there is none, so that readers need no default.
    row.set("price", row["price"].num(0));
    if (!row.has("name")) row.set("name", "");
    return row;
}

}  // namespace

Value getITEMMASTER(int no) {
    if (auto cached = game.ITEMMASTER.find(no); cached != game.ITEMMASTER.end()) {
        // `typeName` marks a row that has been completed: the first reader completes it in the
        // cache, and later ones take it as it is.
        if (!cached->second.has("typeName")) cached->second = completed(cached->second);
        return cached->second;
    }
    Value row = localRow("itemMasters", {{"no = ?", {no}}});
    return row.isAbsent() ? unknownItem() : completed(row);
}

std::vector<Value> getITEMMASTER(std::vector<Fragment> conditions) {
    auto rows = getDBdataSQLite("itemMasters", {.conditions = std::move(conditions)});
    // The list is never empty: without a match it holds one placeholder, which has a name but
    // neither `no` nor type, so callers cannot go by the size.
    if (rows.empty()) return {unknownItem()};
    for (Value& row : rows)
        row = completed(std::move(row));
    return rows;
}

Value getHEROMASTER(int no) {
    auto found = game.HEROMASTER.find(no);
    return found == game.HEROMASTER.end() ? Value() : found->second;
}

std::map<int, Value> getAllHEROMASTER() {
    std::map<int, Value> heroes;
    for (const auto& [no, row] : game.HEROMASTER)
        if (no < firstMonster) heroes[no] = row;
    return heroes;
}

Value getEquipSlotMaster(int no, int color) {
    return localRow("equipSlotMasters", {{"no = ? AND color = ?", {no, color}}});
}

int getEquipLvMax() {
    Value highest = csv_to_keyedArray("teamlv")[game.LEVEL]["unitlv"];
    // Without a readable limit the player's own level serves, but at least 10: level 7 gives 10,
    // level 25 gives 25.
    return highest.whole(std::max(game.LEVEL, 10));
}

double getNextExp() { return csv_to_keyedArray("teamlv")[game.LEVEL]["exp"].num(game.NEXTEXP); }

const std::vector<StatusName>& getStatusName() {
    using Kind = StatusName::Kind;
    static const std::vector<StatusName> names = {{"maxhp", "最大HP", "", Kind::main},
                                                  {"STR", "力", "", Kind::base},
                                                  {"AGI", "素早さ", "", Kind::base},
                                                  {"INT", "知力", "", Kind::base},
                                                  {"atk", "物理攻撃力", "物攻", Kind::main},
                                                  {"matk", "魔法攻撃力", "魔攻", Kind::main},
                                                  {"def", "物理防御力", "物防", Kind::main},
                                                  {"mr", "魔法防御力", "魔防", Kind::main},
                                                  {"eva", "回避"},
                                                  {"ac", "強靭度"},
                                                  {"acBreak", "強靭削り"},
                                                  {"atkCritical", "物理クリティカル"},
                                                  {"magicCritical", "魔法クリティカル"},
                                                  {"hpRecover", "回復"},
                                                  {"energyRecover", "技力"},
                                                  {"hpAbsorption", "HP吸収力"},
                                                  {"passAtk", "物理防御無視"},
                                                  {"passMatk", "魔法防御無視"},
                                                  {"luck", "運"}};
    return names;
}

const StatusName* getStatusName(const std::string& key) {
    // The pointer leads into the static list, so it stays valid while the program runs; an unknown
    // key gives null.
    for (const StatusName& each : getStatusName())
        if (each.key == key) return &each;
    return nullptr;
}

std::map<int, std::string> getAttributionTable() {
    std::map<int, std::string> names;
    // The codes 1 to 6 take the texts 150005 to 150010.
    for (int code = 1; code <= 6; code++)
        names[code] = getTextData(150004 + code);
    return names;
}
