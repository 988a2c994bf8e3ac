// Flipbooks: short runs of numbered pictures that belong to a fight: sparks, auras, icons of statuses. They
// turn with its steps, so they are as fast as it is and stand still when it does.
#pragma once

#include "shell/frame_animation.h"

#include <string>
#include <vector>

class Flipbooks {
public:
    struct Style {
        double ticks = 2;  // steps a picture
        int loop = 1;      // passes; 0 without end
        double x = 0, y = 0, xScale = 1, yScale = 1;
        bool isBehind = false;  // everything in the group
    };
    // `prefix`.png, `prefix`1.png, ... up to the first that is missing. Nothing when there is none.
    Ref<FrameAnimation> play(const Ref<Group>& parent, const std::string& prefix, Style style);
    void turn(int steps);

private:
    std::vector<Ref<FrameAnimation>> running_;
};
