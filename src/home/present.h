// Present: something that the server has set aside for the player.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <string>
#include <vector>

struct Present {
    int id = 0;
    std::string type;  // "stamina", "money", "gem", "exp"; anything else is the item `no`
    int no = 0;
    double qty = 0;
    std::string addname, text, viewlimit, getTime;

    // Nothing to show: such a present takes no row.
    bool isEmpty() const { return name().empty(); }
    std::string name() const;
};

// The newest first.
std::vector<Present> presentsOf(const Value& reply);

// One line of what a player got.
struct Received {
    std::string type;
    int no;
    std::string name;
    double qty;
};
std::vector<Received> receivedOf(const Value& reply);
// Takes the goods over into the tables of the device.
void keepReceived(const Value& reply);

// The picture of what is given, as wide as asked.
Ref<DisplayObject> addGoodsIcon(const Ref<Group>& parent, const std::string& type, int no, double x, double y,
                                double width, std::optional<double> qty = {});
