#include "localserver/missions.h"

#include "localserver/campaign.h"
#include "localserver/growth.h"

#include <chrono>

namespace localserver {

namespace {

constexpr std::array taskNames = {"visit",  "battle", "gacha", "growth",
                                  "hammer", "buy",    "ordeal"};  // as in Task
constexpr std::array groups = {"daily", "main", "limited"};

constexpr std::int64_t japan = 9 * 3600, day = 24 * 3600;

std::chrono::year_month_day dateOf(std::int64_t time) {
    return std::chrono::sys_days{std::chrono::days{dayOf(time)}};
}

// Daily missions begin anew each day, limited ones each week.
int periodOf(const std::string& group, std::int64_t now) {
    return group == "daily" ? dayOf(now) : group == "limited" ? weekOf(now) : 0;
}

// What a player has done in this period: {period, task: times, claimed: {key: 1}}.
Value& recordOf(Call& call, const std::string& group) {
    Value& record = call.player.notes.member("missions").member(group);
    int period = periodOf(group, call.world.now());
    if (record["period"].whole(-1) != period) record = Value::object({{"period", period}});
    return record;
}

// The stage of "stage103", a task that is done once that stage is cleared; else 0.
int stageOf(const std::string& task) { return task.starts_with("stage") ? wholeNumber(task.substr(5)) : 0; }

int progressOf(Call& call, const Value& mission) {
    std::string task = mission["task"].text("");
    if (task == "level") return call.player.lv;
    if (task == "heroes") return int(call.own.heroes().size());
    if (int stage = stageOf(task)) return isCleared(call.player, stage) ? 1 : 0;
    return recordOf(call, mission["group"].text(""))[task].whole();
}

// 1 achieved, 0 in progress, -1 claimed.
int flagOf(Call& call, const Value& mission) {
    if (recordOf(call, mission["group"].text(""))["claimed"].has(mission["key"].text(""))) return -1;
    return progressOf(call, mission) >= mission["times"].whole() ? 1 : 0;
}

Value rewardOf(const Value& mission) {
    Value reward = Value::object({{"t", mission["reward"]}, {"qty", mission["qty"]}});
    if (mission["item"].whole()) reward.set("no", mission["item"]);
    return reward;
}

// Main missions come one after the other; the next of a kind shows when the last is claimed.
bool isShown(Call& call, const Value& mission) {
    std::string after = mission["after"].text("");
    return after.empty() || recordOf(call, mission["group"].text(""))["claimed"].has(after);
}

std::vector<Value> missionsOf(Call& call, const std::string& group) {
    std::vector<Value> missions;
    for (const Value& mission : call.world.content.table("missions").rows)
        if (mission["group"].text("") == group && isShown(call, mission)) missions.push_back(mission);
    return missions;
}

bool isWaiting(Call& call, const std::string& group) {
    return std::ranges::any_of(missionsOf(call, group),
                               [&](const Value& mission) { return flagOf(call, mission) == 1; });
}

}  // namespace

int dayOf(std::int64_t time) { return int((time + japan) / day); }

int weekOf(std::int64_t time) { return (dayOf(time) + 3) / 7; }

int monthOf(std::int64_t time) {
    auto date = dateOf(time);
    return int(date.year()) * 12 + int(unsigned(date.month())) - 1;
}

int lengthOfMonth(std::int64_t time) {
    auto date = dateOf(time);
    return int(unsigned((date.year() / date.month() / std::chrono::last).day()));
}

std::int64_t dayAfter(std::int64_t time) { return (dayOf(time) + 1) * day - japan; }

void countTask(Call& call, Task task, int times) {
    const char* name = taskNames[std::size_t(task)];
    for (const char* group : groups) {
        Value& record = recordOf(call, group);
        record.set(name, record[name].whole() + times);
    }
}

void countVisit(Call& call) {
    int today = dayOf(call.world.now());
    if (call.player.notes["lastVisit"].whole() == today) return;
    call.player.notes.set("lastVisit", today);
    countTask(call, Task::visit);
}

int visitsOf(Call& call) { return recordOf(call, "main")["visit"].whole(); }

Value missionList(Call& call, const std::string& group) {
    Value reply = ok();
    for (const Value& mission : missionsOf(call, group)) {
        int most = mission["times"].whole();
        Value record = Value::object({{"flag", flagOf(call, mission)},
                                      {"no", mission["no"]},
                                      {"img", mission["img"]},
                                      {"name", mission["name"]},
                                      {"info", mission["info"]},
                                      {"reward", Value::list({rewardOf(mission)})},
                                      {"now", std::min(most, progressOf(call, mission))},
                                      {"max", most}});
        if (group == "limited") record.set("limit", "日曜日まで");
        reply.set(mission["key"].text(""), record);
    }
    return reply;
}

Value missionsWaiting(Call& call, const std::string& group) {
    return ok({{"flag", isWaiting(call, group) ? 1 : 0}});
}

bool areMissionsWaiting(Call& call) {
    return std::ranges::any_of(groups, [&](const char* group) { return isWaiting(call, group); });
}

Value claimMission(Call& call, const std::string& group) {
    for (const Value& mission : missionsOf(call, group)) {
        std::string key = mission["key"].text("");
        bool isAsked = call.text("no") == (group == "main" ? mission["no"].text("") : key);
        int flag = flagOf(call, mission);
        if (!isAsked || flag < 0) continue;
        // Who asks has seen it achieved: that was on another day.
        if (flag == 0) return refuseSaying("日付が変わりました");
        recordOf(call, group).member("claimed").set(key, 1);
        Value given = give(call, rewardOf(mission));
        Value reply = ok();
        if (given.has("levelup")) reply.set("levelup", given["levelup"]);
        given.remove("levelup");
        reply.set("reward", Value::list({given}));
        return reply;
    }
    return refuse("already");
}

std::string faultOfMission(const Content& content, const Value& mission) {
    std::string group = mission["group"].text(""), task = mission["task"].text("");
    if (std::ranges::find(groups, group) == groups.end()) return "no group " + group;
    bool isKnown = task == "level" || task == "heroes" ||
                   std::ranges::find(taskNames, task) != taskNames.end() ||
                   !content.table("stages")[stageOf(task)].isAbsent();
    if (!isKnown) return "nobody can do " + task;
    std::string before = mission["after"].text("");
    bool isThere = before.empty() ||
                   std::ranges::any_of(content.table("missions").rows,
                                       [&](const Value& other) { return other["key"].text("") == before; });
    return isThere ? "" : "comes after " + before + ", which nobody knows";
}

}  // namespace localserver
