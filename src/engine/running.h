// What timers and tweens share: the game's time, and the rule that a step planned from inside another one
// counts from that one's planned moment. Only clock.cpp and tween.cpp include this.
#pragma once

#include <cstdint>
#include <functional>

namespace running {

constexpr double frameLength = 1000.0 / 60;

extern double now;
extern std::uint64_t frameNumber;

// What a new timer or tween counts from.
double base();
// Calls the action with `base` at the moment for which it was planned, at most one frame ago.
void callPlanned(double due, const std::function<void()>& action);

void runTweens();
void clearTweens();

}  // namespace running
