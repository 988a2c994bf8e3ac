/*
 * Runs two login calendars, daily and special, through one shared function. It compares the day
 * noted for the player with today, moves the calendar on by at most one step, sends that step's
 * reward as a present and describes the calendar in the reply.
 */
#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

// A month's calendar has no more days than the month.
Value daysOf(const Value& page, std::int64_t now) {
    std::vector<Value> days = page["list"].items();
    // The minimum keeps resize from padding a short list with empty days.
    if (page.has("monthly")) days.resize(std::min(days.size(), std::size_t(lengthOfMonth(now))));
    return Value::list(std::move(days));
}

// One step of the calendar each day that the player comes. Some begin anew each month; others end with their
// last day.
Value calendar(Call& call, const std::string& name) {
    const Value& page = call.world.content.page("loginbonus")[name];
    Value& record = call.player.notes.member("loginbonus").member(name);
    int today = dayOf(call.world.now()), month = page.has("monthly") ? monthOf(call.world.now()) : 0;
    Value days = daysOf(page, call.world.now());
    // Another month replaces the whole record, so date and day start from nothing again. Calendars
    // without "monthly" use month 0.
    if (record["month"].whole() != month) record = Value::object({{"month", month}});
    bool isNewDay = record["date"].whole() != today && record["day"].whole() < int(days.size());
    if (isNewDay) {
        record.set("date", today);
        record.set("day", record["day"].whole() + 1);
    }
    Value reply = ok({{"name", page["name"]}, {"day", record["day"]}, {"list", days}});
    // Turns a month count into 1 to 12: 24299 % 12 + 1 is 12.
    if (month) reply.set("month", month % 12 + 1);
    for (const char* period : {"sTime", "eTime"})
        if (page.has(period)) reply.set(period, page[period]);
    if (!isNewDay) return reply;
    // Days count from 1 but the list from 0, so day 1 takes days[0].
    const Value& day = days[record["day"].whole() - 1];
    Value reward = Value::object({{"t", day["type"]}, {"no", day["no"]}, {"qty", day["qty"]}});
    sendPresent(call.world, call.player.id, reward, page["name"].text(""));
    reply.set("present", Value::object({{"data", day}, {"text", page["text"]}}));
    return reply;
}

Value daily(Call& call) { return calendar(call, "daily"); }
Value special(Call& call) { return calendar(call, "special"); }

}  // namespace

Script loginpresent() { return {"loginpresent.php", {{"check", daily}}}; }
Script specialLoginpresent() { return {"add_loginpresent.php", {{"check", special}}}; }

}  // namespace localserver
