/*
 * Makes new players and builds the replies that scripts give, down to the text that is sent. The
 * builders put the outcome under "result"; isRefusal reads it back there, and wireText leaves the
 * word error plain only when it says so.
 */
#include "localserver/call.h"

namespace localserver {

Player newPlayer(World& world, int account) {
    const Value& start = world.content.page("start");
    Player player;
    player.id = account;
    player.set(start["player"]);
    player.set(world.newcomers);
    player.staminaTime = world.now();
    Own own(world, account);
    for (const Value& hero : start["heroes"].items())
        own.addHero(hero.whole());
    for (const auto& [item, qty] : start["items"].members())
        own.add(wholeNumber(item), qty.whole());
    player.save(*world.state);
    return player;
}

Value ok(Value::Members members) {
    members.emplace(members.begin(), "result", "OK");
    return Value::object(std::move(members));
}

Value refuse(std::string_view info) { return Value::object({{"result", "error"}, {"info", info}}); }

Value refuseSaying(std::string_view message) {
    return Value::object({{"result", "error"}, {"info", "error"}, {"messe", message}});
}

bool isRefusal(const Value& reply) {
    return reply["result"].text("") == "error" || reply["result"].text("") == "NG";
}

std::string wireText(const Value& reply) {
    if (reply.isText()) return reply.text("");
    std::string text = reply.dump();
    replaceAll(text, "BAN", "\\u0042AN");
    replaceAll(text, "maintenanceMode", "\\u006daintenanceMode");
    if (!isRefusal(reply)) replaceAll(text, "error", "\\u0065rror");
    return text;
}

}  // namespace localserver
