#include "battle/view/battle_pace.h"

#include "engine/clock.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double frameTime = 1000.0 / 60;
constexpr double leastRate = 0.9;
constexpr int mostCappedFrames = 300;  // then what is owed is forgotten

}  // namespace

int BattlePace::begin() {
    double now = monotonicTime();
    double passed = lastFrame_ > 0 ? now - lastFrame_ : frameTime;
    lastFrame_ = now;
    // In hundredths, so that sixty frames a second give exactly one step each.
    double rate = std::round(passed / frameTime * 100) / 100;
    owed_ += speed * adjust * std::max(rate, leastRate);
    int steps = int(owed_ + 1e-9), most = std::max(1, int(3 * speed));
    if (steps > most) {
        steps = most;
        cappedFrames_++;
    }
    owed_ -= steps;
    if (cappedFrames_ >= mostCappedFrames) {
        owed_ = 0;
        cappedFrames_ = 0;
    }
    return steps;
}
