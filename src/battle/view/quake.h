// Quake: heavy blows shake the field and all who stand on it; counters and buttons stay where they are.
#pragma once

#include "engine/display.h"

class Quake {
public:
    explicit Quake(Ref<Group> world) : world_(std::move(world)) {}
    // 1 for the strongest. The weaker of two is not felt.
    void strike(double strength) { strength_ = std::max(strength_, strength); }
    void step(int steps);

private:
    Ref<Group> world_;
    double strength_ = 0, time_ = 0;
};
