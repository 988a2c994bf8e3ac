#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

// One step of the calendar each day that the player comes. After the last one it begins again, unless it is
// for newcomers only.
Value calendar(Call& call, const std::string& name) {
    const Value& page = call.world.content.page("loginbonus")[name];
    const Value& days = page["list"];
    Value& record = call.player.notes.member("loginbonus").member(name);
    int today = dayOf(call.world.now());
    bool isOver = page.has("once") && record["day"].whole() >= int(days.size());
    bool isNewDay = record["date"].whole() != today && !isOver;
    if (isNewDay) {
        int next = record["day"].whole() % int(days.size()) + 1;
        record = Value::object({{"date", today}, {"day", next}});
    }
    Value reply = ok({{"name", page["name"]}, {"day", record["day"]}, {"list", days}});
    for (const char* period : {"sTime", "eTime"})
        if (page.has(period)) reply.set(period, page[period]);
    if (!isNewDay) return reply;
    const Value& day = days[record["day"].whole() - 1];
    std::string kind = day["type"].text("");
    Value reward = Value::object({{"t", kind}, {"no", day["no"]}, {"qty", day["qty"]}});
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
