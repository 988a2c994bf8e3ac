/*
 * Reads possessions and master rows from the local tables and turns them into what screens use.
 * The list functions for items and equipment add their own condition to the caller's before they
 * hand the query to `getDBdataSQLite`; single rows come from these lists or from `localRow`. The
 * longest path is that of the skills, where `skillRow` merges two rows of `skillMasters` and
 * `loadSkillMaster` passes on the result.
 */
#include "server/loaders.h"

#include "engine/clock.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/now_loading.h"

namespace {

std::string skillField(int slot, const char* what) { return "skill" + std::to_string(slot) + what; }

// A unique skill replaces what it names and leaves the rest as it was.
void overlay(Value& row, const Value& unique) {
    // The ids are kept per slot, since the `id` of the row itself stays that of the base row. A
    // slot that the unique row does not name keeps the id it had.
    for (int slot = 1; slot <= 3; slot++)
        if (!unique[skillField(slot, "name")].text("").empty()) row.set(skillField(slot, "id"), unique["id"]);
    for (const auto& [column, value] : unique.members())
        if (column != "id" && value.text("") != "") row.set(column, value);
}

Value skillRow(int itemNo) {
    Value master = getITEMMASTER(itemNo);
    // Without a `skillID` of its own an item takes the row whose id is its type.
    int skillID = master["skillID"].whole(master["type"].whole());
    Value row = localRow("skillMasters", {{"id = ?", {skillID}}});
    if (row.isAbsent()) return {};
    // The order matters: every slot starts with the base id, the overlay changes some, and only
    // then are icon names made from the ids. With the base row 12 and a unique row 340 that names
    // only its second skill, missing icons become "12_1", "340_2" and "12_3".
    for (int slot = 1; slot <= 3; slot++)
        row.set(skillField(slot, "id"), row["id"]);
    if (int uniqueID = master["skillUID"].whole(); uniqueID > 0)
        if (Value unique = localRow("skillMasters", {{"id = ?", {uniqueID}}}); unique.isObject())
            overlay(row, unique);
    for (int slot = 1; slot <= 3; slot++)
        if (row[skillField(slot, "thum")].text("").empty())
            row.set(skillField(slot, "thum"),
                    row[skillField(slot, "id")].text("") + "_" + std::to_string(slot));
    return row;
}

}  // namespace

std::vector<OwnedItem> loadItemsData(std::vector<Fragment> conditions, bool withMaster) {
    conditions.push_back({"qty > 0 AND (no < 30000 OR no >= 40000)"});
    std::vector<OwnedItem> items;
    for (const Value& row :
         getDBdataSQLite("items", {.conditions = std::move(conditions), .order = "no ASC"})) {
        OwnedItem item = {.id = row["id"].whole(), .no = row["no"].whole(), .qty = row["qty"].whole()};
        // This is one more lookup for each item, so it is done only on request.
        if (withMaster) item.master = getITEMMASTER(item.no);
        items.push_back(std::move(item));
    }
    return items;
}

std::optional<OwnedItem> loadItemData(int no, bool withMaster) {
    auto items = loadItemsData({{"no = ?", {no}}}, withMaster);
    return items.empty() ? std::nullopt : std::optional(std::move(items.front()));
}

int ownedCount(int no) {
    auto owned = loadItemData(no);
    return owned ? owned->qty : 0;
}

std::vector<Equip> loadEquipsData(std::vector<Fragment> conditions) {
    conditions.push_back({"viewflag = 1"});
    std::vector<Equip> equips;
    for (const Value& row : getDBdataSQLite("equips", {.conditions = std::move(conditions)}))
        equips.push_back(Equip::of(row));
    return equips;
}

Equip loadEquipsData(int id) {
    auto equips = loadEquipsData({{"id = ?", {id}}});
    // A sold piece fails the viewflag condition, so it gives the same empty `Equip` as an unknown
    // id.
    return equips.empty() ? Equip() : std::move(equips.front());
}

Hero loadHerosData(int no) { return Hero::of(localRow("heroes", {{"no = ?", {no}}})); }

std::vector<Hero> loadHerosData(const std::string& order) {
    std::vector<Hero> heroes;
    for (const Value& row : getDBdataSQLite("heroes", {.limit = 999, .order = order}))
        heroes.push_back(Hero::of(row));
    return heroes;
}

Stage loadCampaingMaster(int no) { return loadCampaingMaster({{"no = ?", {no}}}); }

Stage loadCampaingMaster(std::vector<Fragment> conditions) {
    return Stage::of(localRow("campaignMasters", std::move(conditions)));
}

Value loadSkillMaster(int itemNo, std::function<void(const Value&)> onDone) {
    Value row = skillRow(itemNo);
    // An absent row ends here too: `onDone` is not called for it.
    if (row.isAbsent() || !onDone) return row;
    gameMaster().nowLoading->playFunc();
    after(50, nobody, [row, onDone = std::move(onDone)] {
        gameMaster().nowLoading->stopFunc();
        onDone(row);
    });
    return row;
}
