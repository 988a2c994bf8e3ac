// Reads one bar of a melody in ABC notation: "c2 e>f | g4 z2 (3gfe": C to B is the octave of the middle c,
// c to b the next, "'" and "," go further; ^ _ = alter; numbers are lengths in eighths; "-" ties.
#pragma once

#include "art/sound/composing/harmony.h"

#include <string>
#include <vector>

namespace composing {

struct MelodyNote {
    double at;  // eighths from the start of the bar
    double length;
    int key;
    bool tied = false;      // into the next note of the same pitch
    bool staccato = false;  // ".c"
    bool grace = false;     // "{c}"
};

// Fails with the line's place when the bar isn't exactly full.
std::vector<MelodyNote> readMelody(const std::string& bar, const Key& key, int eighths, const Line& line);

}  // namespace composing
