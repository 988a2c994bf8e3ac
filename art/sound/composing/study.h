// Reads a score the way a strict teacher would: for composers who want to check by eye what they can't hear.
#pragma once

#include "art/sound/composing/score.h"

#include <string>
#include <vector>

namespace composing {

// One remark a line: notes that rub against the chord or against another player, wide leaps, and the range
// of each tune.
std::vector<std::string> study(const Score& score);

}  // namespace composing
