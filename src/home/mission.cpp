/*
 * Turns the server's mission records into sorted Mission values for the window, and writes claimed
 * rewards into the local tables.
 */
#include "home/mission.h"

#include "server/local_store.h"
#include "windows/level_up.h"

namespace {

// The first field that isn't empty wins: an empty img with the type "battle" gives "battle".
// Without any of them the name is empty.
std::string iconOf(const Value& record) {
    for (const char* field : {"img", "type", "target"})
        if (std::string icon = record[field].text(""); !icon.empty()) return icon;
    return "";
}

Mission missionOf(const std::string& key, const Value& record) {
    Mission mission = {.key = key,
                       .no = record["no"].whole(),
                       .state = Mission::State(record["flag"].whole()),
                       .icon = iconOf(record),
                       .name = record["name"].text(""),
                       .info = record["info"].text(""),
                       .limit = record["limit"].text(""),
                       .nameFontSize = record["nameFontSize"].num(14),
                       .now = record["now"].num(),
                       .max = record["max"].num()};
    for (const Value& reward : record["reward"].items())
        mission.rewards.push_back(Goods::of(reward));
    return mission;
}

}  // namespace

std::vector<Mission> missionsOf(const Value& reply, bool byNumber) {
    std::vector<Mission> missions;
    for (const auto& [key, record] : reply.members()) {
        // Records with another flag or none are left out, so the cast to State in missionOf meets
        // just -1, 0 and 1.
        auto flag = record["flag"].num();
        if (flag == -1 || flag == 0 || flag == 1) missions.push_back(missionOf(key, record));
    }
    // The sort by state comes second and is stable, so it keeps the order by number within a
    // state. Running 3, running 1 and achieved 2 become 2, 1, 3.
    if (byNumber) std::ranges::stable_sort(missions, {}, &Mission::no);
    std::ranges::stable_sort(missions, std::greater(), &Mission::state);
    return missions;
}

void keepRewards(const Value& reply) {
    takeLevelUp(reply);
    // Kinds other than these three change no table in this loop.
    for (const Value& reward : reply["reward"].items()) {
        std::string kind = reward["t"].text("");
        if (kind == "item" || kind == "info") addItem(reward["no"].whole(), reward["qty"].whole());
        if (kind == "equip") saveEquip(reward["equip"]);
    }
}
