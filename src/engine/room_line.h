// RoomLine: what carries a player's words to the rooms and back: over the broker, or within the process. What
// the others say comes in one order for all. A broken line keeps what is said and brings later what was
// missed, until nobody waits for it any more.
#pragma once

#include "engine/roomservice.h"
#include "engine/value.h"

#include <memory>

struct RoomKeys {
    std::string key, secret;
};

class RoomLine {
public:
    // All of them come from inside `step`.
    struct Events {
        // SUCCESS when it stands, CONNECTION_ERROR_RECOVERABLE when it breaks, SUCCESS_RECOVERED when it
        // holds again; any other result ends it.
        std::function<void(RoomResult)> state;
        std::function<void(const std::string& room, const std::string& sender, const std::string& bytes)>
            heard;
    };

    virtual ~RoomLine() = default;

    // To the keeper of the rooms, who knows rooms, seats and owners.
    virtual void ask(const Value& wish, std::function<void(const Value& reply)> onReply) = 0;
    virtual void say(const std::string& room, const std::string& bytes) = 0;
    // Everything said in the room from now on.
    virtual void hear(const std::string& room, std::function<void()> onReady) = 0;
    virtual void stopHearing(const std::string& room) = 0;
    // Its owner keeps it until the call is over, even when a listener hangs up.
    virtual void step() = 0;
};

// The keeper speaks in each room under this name.
inline constexpr const char* roomKeeperName = "0";

using OpenRoomLine = std::function<std::unique_ptr<RoomLine>(const std::string& user, const RoomKeys& keys,
                                                             RoomLine::Events events)>;
