// Call: one request as a script sees it, and the replies that it can give.
#pragma once

#include "localserver/form.h"
#include "localserver/own.h"
#include "localserver/player.h"
#include "localserver/world.h"

namespace localserver {

struct Call {
    World& world;
    const Form& form;
    Player player;
    Own own;
    bool isNewPlayer = false;  // his records were made for this very call
    bool hasRested = false;    // stamina has come since he was last saved

    const std::string& text(std::string_view key) const { return form.text(key); }
    int whole(std::string_view key) const { return form.whole(key); }
    // The question before the deed: the answer counts, whatever changes is taken back.
    bool isPreview() const { return form.text("check") == "1"; }
};

// A player as he starts, with his first possessions. Others can find him from here on.
Player newPlayer(World& world, int account);

// An accepting reply: "result" OK and these members.
Value ok(Value::Members members = {});
// A refusal that the client words itself ("gem", "money", "max", ...).
Value refuse(std::string_view info);
// A refusal in words of the server's own, shown unchanged.
Value refuseSaying(std::string_view message);
bool isRefusal(const Value& reply);

// The reply as it goes out. Some words anywhere in it mean a frozen account, maintenance or a failure to the
// client. Where they are only data, a player's name for example, they are spelt so that only a JSON reader
// sees them.
std::string wireText(const Value& reply);

}  // namespace localserver
