// The curves of tweens. Each "in" curve starts slowly; "out" is the same the other way round.
#include "engine/tween.h"

#include <numbers>

namespace {

// Takes the out and inOut names too, because out() and eased() build those curves by mirroring or
// halving the one computed here.
double in(Ease ease, double p) {
    switch (ease) {
        case Ease::inQuad:
        case Ease::outQuad:
        case Ease::inOutQuad:
            return p * p;
        case Ease::inCubic:
        case Ease::outCubic:
        case Ease::inOutCubic:
            return p * p * p;
        case Ease::inQuart:
        case Ease::outQuart:
            return p * p * p * p;
        case Ease::inQuint:
        case Ease::outQuint:
            return p * p * p * p * p;
        case Ease::inExpo:
        case Ease::outExpo:
        case Ease::outInExpo:
            // The power alone would start at 2^-10, about 0.001, so 0 is pinned.
            return p <= 0 ? 0 : std::exp2(10 * (p - 1));
        case Ease::inCirc:
        case Ease::outCirc:
            // Should p go slightly past 1, max keeps the root from becoming NaN.
            return 1 - std::sqrt(std::max(0.0, 1 - p * p));
        case Ease::outSine:
        case Ease::inOutSine:
            return 1 - std::cos(p * std::numbers::pi / 2);
        case Ease::inBack:
        case Ease::outBack:
            // Dips below 0 before it rises: p = 0.5 gives about -0.088, so outBack overshoots to
            // 1.088 there.
            return p * p * (2.70158 * p - 1.70158);
        default:
            return p;
    }
}

double out(Ease ease, double p) { return 1 - in(ease, 1 - p); }

}  // namespace

double eased(Ease ease, double p) {
    switch (ease) {
        case Ease::outQuad:
        case Ease::outCubic:
        case Ease::outQuart:
        case Ease::outQuint:
        case Ease::outExpo:
        case Ease::outCirc:
        case Ease::outSine:
        case Ease::outBack:
            return out(ease, p);
        case Ease::inOutQuad:
        case Ease::inOutCubic:
        case Ease::inOutSine:
            // Two half-size curves meet at 0.5. For inOutQuad, 0.25 gives 0.125 and 0.75 gives
            // 0.875.
            return p < 0.5 ? in(ease, 2 * p) / 2 : (1 + out(ease, 2 * p - 1)) / 2;
        case Ease::outInExpo:
            return p < 0.5 ? out(ease, 2 * p) / 2 : (1 + in(ease, 2 * p - 1)) / 2;
        case Ease::outElastic:
            if (p <= 0 || p >= 1) return p <= 0 ? 0 : 1;
            // The shift of 0.075 is a quarter of the period 0.3, so the sine starts at -1 and the
            // curve at 0. At p = 1 a remainder of about 0.0005 would stay, hence the exact ends
            // above.
            return 1 + std::exp2(-10 * p) * std::sin((p - 0.075) * 2 * std::numbers::pi / 0.3);
        case Ease::thereAndBack:
            // Ends at 0 again, with its peak of 1 at p = 0.5.
            return (1 - std::cos(2 * std::numbers::pi * p)) / 2;
        default:
            return in(ease, p);
    }
}
