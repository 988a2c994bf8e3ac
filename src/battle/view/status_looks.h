// How a status is seen: the pictures that circle a fighter, and the colour that it gives him.
#pragma once

#include "battle/actor.h"
#include "engine/filter.h"

struct StatusLook {
    std::string prefix = {};  // of its pictures; none: it is not seen
    double x = 0, y = 0, scale = 1;
    double ticks = 3;
    bool isStill = false;  // a single picture
    bool isInRow = false;  // one of the icons side by side over his head
};
// `d`: the side, 1 or -1.
StatusLook lookOf(const StatusEntry& entry, int d);
std::optional<Filter> colourOf(const StatusEntry& entry);
