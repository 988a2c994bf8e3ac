/*
 * Loads and saves the device's record of the news, and judges by its tick whether they open by
 * themselves.
 */
#include "home/news_memory.h"

#include "engine/clock.h"
#include "shell/small_files.h"

namespace {

constexpr const char* file = "infoCheck";

}  // namespace

NewsMemory NewsMemory::load() {
    Value stored = Value::parse(dataLoadSys(file));
    return {.id = stored["id"].whole(), .flag = stored["flag"].isGiven(), .today = stored["today"].text("")};
}

void NewsMemory::save() const {
    dataSaveSys(file, Value::object({{"id", id}, {"flag", flag}, {"today", today}}).dump());
}

bool NewsMemory::opensOn(const std::string& day, int newest) {
    if (!flag) return true;
    if (today == day) {
        // With 7 as the newest entry seen, today's tick holds against 7 and gives way to 8.
        if (newest <= id) return false;
        id = newest;
    }
    flag = false;
    return true;
}

void NewsMemory::turnTick(const std::string& day) {
    today = day;
    flag = !flag;
}

std::string dayOfYear() {
    std::string day = std::to_string(deviceDate().tm_yday + 1);
    // Day 5 becomes "005".
    return std::string(3 - day.size(), '0') + day;
}
