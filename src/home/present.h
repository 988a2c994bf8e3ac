// Present: something that the server has set aside for the player.
#pragma once

#include "home/goods.h"

#include <vector>

struct Present {
    int id = 0;
    Goods goods;
    std::string addname, text, viewlimit, getTime;

    // Nothing to show: such a present takes no row.
    bool isEmpty() const { return name().empty(); }
    std::string name() const;
};

// The newest first.
std::vector<Present> presentsOf(const Value& reply);

// What a player got, line by line.
std::vector<Goods> receivedOf(const Value& reply);
// Takes the goods over into the tables of the device.
void keepReceived(const Value& reply);
