// The leading tune of a section, and what the tunes of a score have in common.
#pragma once

#include "art/sound/composing/arrange.h"

namespace composing {

// `who` becomes the musician who sings it.
std::vector<Tone> leadOf(const Score& score, const std::string& section, std::string& who);

struct Singing {
    int low = 127, high = 0;
    double rests = 0;      // share of the time
    double commonest = 0;  // share of the bars with the commonest rhythm
};
Singing singingOf(const Score& score);

}  // namespace composing
