// Works out what a score only hints at: which notes the players play to the chords, when, and how strongly.
#pragma once

#include "art/sound/composing/score.h"

#include <map>
#include <string>
#include <vector>

namespace composing {

struct Tone {
    double at = 0;  // eighths from the start of the piece
    double length = 1;
    int key = 60;
    double strength = 0.7;
    double delay = 0;  // seconds, of rolled chords and of human hands
    unsigned seed = 0;
};

struct Arrangement {
    std::map<std::string, std::vector<Tone>> tones;  // by musician
    std::vector<std::pair<double, Chord>> chords;    // from when on
    std::vector<double> barStarts;                   // in eighths
    std::vector<double> barSeconds;                  // one more than bars: the last is the end
    double length = 0;                               // eighths

    double secondsAt(double eighth) const;
    const Chord& chordAt(double eighth) const;
};

Arrangement arrange(const Score& score, const std::vector<std::string>& order);

}  // namespace composing
