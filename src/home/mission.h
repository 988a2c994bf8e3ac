// Mission: something that the player is asked to do, and what he gets for it.
#pragma once

#include "home/goods.h"

#include <vector>

struct Mission {
    enum class State { claimed = -1, running, achieved };

    std::string key;  // its name for the server
    int no = 0;
    State state = State::running;
    std::string icon, name, info, limit;
    double nameFontSize = 14;
    std::vector<Goods> rewards = {};
    std::optional<double> now = {}, max = {};  // how far he has come
};

// What can be claimed first, what is over last; each part in the order sent, or by number.
std::vector<Mission> missionsOf(const Value& reply, bool byNumber);

// Takes the rewards of a claim over into the tables of the device.
void keepRewards(const Value& reply);
