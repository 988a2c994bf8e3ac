// What soundcheck measures in finished sounds: how loud they are, where in the range of hearing, and whether
// two of them join without a click.
#pragma once

#include "art/sound/composing/samples.h"

#include <vector>

namespace composing {

double db(double energy);

struct Loud {
    double whole = -120, range = 0, loudest = -120;  // LUFS, LU, LUFS of the loudest 0.4 s
};
Loud lufs(const Stereo& sound, int rate);
// The highest value between the samples, in dB.
double truePeak(const Stereo& sound);

// Energy of middle and side by band; `perOctave` bands from 31.5 Hz / sqrt(2) on.
struct Bands {
    std::vector<double> middle, side;
    double at(std::size_t i) const { return middle[i] + side[i]; }
    double all() const;
};
Bands bandsOf(const Stereo& sound, int rate, int perOctave = 1, std::size_t from = 0, std::size_t to = 0);
void printOctaves(const Bands& bands);

// How sharp the corner at a join is, against the sharpest hundredth of the corners around it: above 1 it may
// click.
double cornerAt(const Stereo& before, const Stereo& after, int rate);

}  // namespace composing
