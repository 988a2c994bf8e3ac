// RoomExchange: the rooms within one process, for tests and trials. No threads, no sockets, no time but the
// clock that it is given: everybody hears everything in the order in which it was said, as late and as badly
// as his line allows.
#pragma once

#include "engine/random.h"
#include "engine/room_line.h"
#include "localserver/room_keeper.h"

#include <deque>

namespace localserver {

class RoomExchange {
public:
    // `clock` counts milliseconds.
    RoomExchange(RoomKeeper& keeper, std::function<double()> clock, std::uint64_t seed = 1);
    ~RoomExchange();

    std::unique_ptr<RoomLine> open(const std::string& user, RoomLine::Events events);

    // How an account's line is from now on.
    struct Weather {
        double delay = 0, jitter = 0;  // ms for each word, each way
        double loss = 0;               // share of the words that never reach it
        bool isCut = false;
    };
    Weather& weather(int account) { return weather_[account]; }
    // The next connects get this answer.
    void refuse(int connects, RoomResult answer = RoomResult::AUTH_ERROR);

private:
    class Line;
    struct Word {
        std::string room, sender, bytes;
        double time;
    };

    void say(const std::string& room, const std::string& sender, const std::string& bytes);

    RoomKeeper& keeper_;
    const std::function<double()> clock_;
    Random random_;
    std::map<int, Weather> weather_;
    std::deque<Word> words_;
    std::uint64_t forgotten_ = 0;  // words that nobody can ask for any more
    int refusals_ = 0;
    RoomResult refusal_ = RoomResult::AUTH_ERROR;
};

}  // namespace localserver
