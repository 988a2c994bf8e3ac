#include "localserver/growth.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

// A gift for a code. Of codes of one type each player can use one.
Value redeem(Call& call) {
    for (const Value& serial : call.world.content.page("serials").items()) {
        if (serial["code"].text("") != call.text("code")) continue;
        Value& used = call.player.notes.member("serials").member(serial["type"].text(""));
        if (used == serial["code"]) return "already";
        if (!used.isAbsent()) return "once";
        used = serial["code"];
        sendPresent(call.world, call.player.id, serial["reward"], serial["name"].text(""));
        return "OK";
    }
    return "nocode";
}

}  // namespace

Script serial() { return {"serial.php", {{"get", redeem}}}; }

}  // namespace localserver
