#include "localserver/call.h"

namespace localserver {

Player newPlayer(World& world, int account) {
    Player player;
    player.id = account;
    player.set(world.content.page("start")["player"]);
    player.staminaTime = world.now();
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

}  // namespace localserver
