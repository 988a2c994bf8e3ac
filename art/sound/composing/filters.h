// The one filter that everything is made of.
#pragma once

#include "art/sound/composing/samples.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace composing {

// A state-variable filter: low, band and high part at once, stable while its pitch moves.
class Filter {
public:
    Filter() { tune(1000, 0.7); }
    Filter(double pitch, double sharpness) { tune(pitch, sharpness); }

    void tune(double pitch, double sharpness) {
        const double slope =
            std::tan(std::numbers::pi * std::clamp(pitch, 20.0, 0.45 * sampleRate) / sampleRate);
        slope_ = both(float(slope));
        damping_ = both(float(1 / sharpness));
        share_ = both(float(1 / (1 + slope * (slope + 1 / sharpness))));
    }
    void step(Frame input) {
        high_ = (input + faintHum - (damping_ + slope_) * first_ - second_) * share_;
        band_ = slope_ * high_ + first_;
        first_ = slope_ * high_ + band_;
        low_ = slope_ * band_ + second_;
        second_ = slope_ * band_ + low_;
    }
    Frame low() const { return low_; }
    Frame band() const { return band_ * damping_; }  // as loud as the input at its pitch
    Frame high() const { return high_; }

private:
    static constexpr Frame faintHum = {1e-15f, 1e-15f};  // silence would be counted in slow, tiny numbers

    Frame slope_{}, damping_{}, share_{};
    Frame first_{}, second_{};
    Frame low_{}, band_{}, high_{};
};

}  // namespace composing
