// RoomKeeper: who sits in which room of the room service. Members speak to each other past it; it only tells
// them who comes and who goes. Any thread may ask.
#pragma once

#include "engine/value.h"

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace localserver {

class RoomKeeper {
public:
    // Says something to all in a room, in its place among what they say themselves.
    using Tell = std::function<void(const std::string& room, const std::string& news)>;

    void setClock(std::function<double()> seconds);
    void setVoice(Tell tell);

    // A wish of a client, {"do": "join", "id": ...}; see room_client.cpp for all of them.
    Value answer(int account, const Value& wish);

    // The account that has made the room; 0 when there is no such room.
    int ownerOf(const std::string& id);

private:
    struct Room {
        std::string id, name;
        int owner = 0, most = 5;
        std::vector<int> seats;
        double made = 0;
    };

    Value create(int account, const Value& wish);
    Value join(int account, Room& room);
    Value joinAny(int account, const Value& wish);
    void leave(int account, const std::string& id);
    void leaveAll(int account);
    void end(const std::string& id);
    void freeSilentSeats();

    std::mutex lock_;
    std::function<double()> clock_;
    Tell tell_;
    std::map<std::string, Room> rooms_;
    std::map<int, double> lastSign_;
};

}  // namespace localserver
