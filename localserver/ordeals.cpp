/*
 * Works out when a special quest can be played and how the client is told. The quest's own row
 * sets the condition: a weekday, a key, a cleared stage or a festival's turn. isOrdealOpen gives
 * the verdict that describeOrdeal and ordealsWith build on, while ordealTime works out the seconds
 * that go with it. Unlock times and festival points lie in the player's notes under `ordeal`, by
 * quest number.
 */
#include "localserver/ordeals.h"

#include "localserver/campaign.h"
#include "localserver/missions.h"

namespace localserver {

namespace {

constexpr int daysOfWeek = 7;

// 1 Monday to 7 Sunday.
int weekdayOf(std::int64_t time) { return (dayOf(time) + 3) % daysOfWeek + 1; }

std::int64_t endOfWeek(std::int64_t time) {
    // The rest of today is in dayAfter already, so Sunday adds 0 days and Monday 6.
    return dayAfter(time) + std::int64_t(daysOfWeek - weekdayOf(time)) * 24 * 3600;
}

// The festivals take turns, each a week long.
bool isFestivalNow(Call& call, const Value& quest) {
    // The modulo below needs at least one festival, which holds because isOrdealOpen asks only
    // about a quest that is one. With three of them, week 10 gives 10 % 3 = 1, the second; a new
    // row in the table shifts the turns.
    std::vector<int> festivals;
    for (const Value& other : call.world.content.table("ordeals").rows)
        if (!other["points"].text("").empty()) festivals.push_back(other["no"].whole());
    return festivals[std::size_t(weekOf(call.world.now())) % festivals.size()] == quest["no"].whole();
}

std::int64_t unlockedUntil(const Player& player, const Value& quest) {
    return std::int64_t(player.notes["ordeal"]["unlocked"][quest["no"].text("")].num(0));
}

bool isFestival(const Value& quest) { return !quest["points"].text("").empty(); }

}  // namespace

// Quest 203 at difficulty 2 is row 2032. Anything outside 1 to 9 looks up row 0 instead, since
// difficulty 11 would give 2041 and reach into quest 204.
const Value& ordealStage(const Content& content, int quest, int difficulty) {
    bool isOne = difficulty > 0 && difficulty < 10;
    return content.table("ordealStages")[isOne ? quest * 10 + difficulty : 0];
}

bool isOrdealOpen(Call& call, const Value& quest) {
    std::int64_t now = call.world.now();
    // The first condition that a row has decides alone: with a day set, key and stage no longer
    // count. A row with none of them is open at all times.
    if (int day = quest["day"].whole()) return day == weekdayOf(now);
    if (quest["key"].whole()) return unlockedUntil(call.player, quest) > now;
    if (int stage = quest["stage"].whole()) return isCleared(call.player, stage);
    return !isFestival(quest) || isFestivalNow(call, quest);
}

std::int64_t ordealTime(Call& call, const Value& quest) {
    std::int64_t now = call.world.now();
    if (quest["key"].whole()) return std::max<std::int64_t>(0, unlockedUntil(call.player, quest) - now);
    if (isFestival(quest)) return endOfWeek(now) - now;
    int day = quest["day"].whole(), today = weekdayOf(now);
    if (!day) return 0;
    // A quest of today or of tomorrow gets just the rest of today. On a Friday (5) one for
    // Wednesday (3) gives (3 - 5 + 7) % 7 = 5, so four whole days are added to it.
    int daysToWait = (day - today + daysOfWeek) % daysOfWeek;
    return dayAfter(now) - now + std::int64_t(std::max(0, daysToWait - 1)) * 24 * 3600;
}

Value describeOrdeal(Call& call, const Value& quest) {
    bool isOpen = isOrdealOpen(call, quest);
    Value row = Value::object({{"type", typeOf(quest)},
                               {"no", numberOf(quest)},
                               {"name", quest["name"]},
                               {"info", quest["info"]},
                               {"view", "difficulties"},  // which have the costs
                               {"open", isOpen ? 1 : 0}});
    if (std::int64_t time = ordealTime(call, quest)) row.set("last", time);
    if (isOpen) return row;
    if (quest["stage"].whole()) row.set("view", "open");  // the server says why not
    if (int key = quest["key"].whole()) {
        const std::string& name = call.world.content.item(key)["name"].text("");
        int keys = call.own.qty(key);
        // 2 marks a locked quest that the player has a key for, 0 one that he can't unlock now.
        row.set("open", keys ? 2 : 0);
        row.set("opentime", name + "をひとつ使います（残り" + std::to_string(keys) + "）\n開放時間 " +
                                quest["minutes"].text("") + "分");
        if (!keys) row.set("messe", name + "を持っていません");
    }
    return row;
}

int ordealPoints(const Player& player, int quest) {
    return player.notes["ordeal"]["points"][std::to_string(quest)].whole();
}

// No floor is kept here: whoever passes a negative number has to compare it with ordealPoints
// first.
void addOrdealPoints(Player& player, int quest, int points) {
    player.notes.member("ordeal").member("points").set(std::to_string(quest),
                                                       ordealPoints(player, quest) + points);
}

std::vector<Value> ordealsWith(Call& call, int item) {
    constexpr std::array days = {"月", "火", "水", "木", "金", "土", "日"};
    std::vector<Value> places;
    const Value* last = nullptr;
    for (const Value& stage : call.world.content.table("ordealStages").rows) {
        const Value& quest = call.world.content.table("ordeals")[stage["no"].whole() / 10];
        std::vector<int> drops = numbersIn(stage["drops"].text(""));
        // Names a quest once, at its first difficulty that drops the item. This relies on a
        // quest's rows standing together in the table.
        if (&quest == last || std::ranges::find(drops, item) == drops.end()) continue;
        last = &quest;
        int day = quest["day"].whole();
        // A quest with a key counts as open even while it is locked.
        bool isOpen = isOrdealOpen(call, quest) || quest["key"].whole();
        places.push_back(
            Value::object({{"name", quest["name"].text("") + " " + stage["name"].text("")},
                           {"cate", "ordeal"},
                           {"open", isOpen ? 1 : 0},
                           {"messe", day ? std::string(days[std::size_t(day - 1)]) + "曜日に開きます"
                                         : "まだいけません"}}));
    }
    return places;
}

}  // namespace localserver
