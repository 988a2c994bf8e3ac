// BrokerLine: a player's line to the rooms over the message broker, a process of its own beside the game
// server. What is said in a room stands in a stream, which gives all members one order and whoever was cut
// off what he has missed. The broker lets nobody speak in another's name: a ticket (a JWT) of the game server
// says who one is.
#pragma once

#include "engine/room_line.h"

struct RoomTicket {
    std::string address;  // of the broker; "" when there is none
    std::string text;     // "" when the player is refused
};

// Fetches a ticket for a user name; calls on the game's thread.
using FetchTicket =
    std::function<void(const std::string& user, std::function<void(const RoomTicket&)> onTicket)>;

class BrokerLine final : public RoomLine {
public:
    BrokerLine(const std::string& user, const RoomKeys& keys, Events events, const FetchTicket& fetch);
    ~BrokerLine() override;

    void ask(const Value& wish, std::function<void(const Value& reply)> onReply) override;
    void say(const std::string& room, const std::string& bytes) override;
    void hear(const std::string& room, std::function<void()> onReady) override;
    void stopHearing(const std::string& room) override;
    void step() override;

private:
    struct Inside;
    // Kept by the threads that still work for it.
    std::shared_ptr<Inside> inside_;
};

// What broker and game agree on.
namespace broker {
inline constexpr const char* stream = "ROOMS";
inline constexpr int memorySeconds = 180;
}  // namespace broker
