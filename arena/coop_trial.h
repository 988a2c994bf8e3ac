// Fights of five members who all sit in this process: each with his own battle, on lines that are late, lose
// words and break. Afterwards all must have seen the same.
#pragma once

#include "localserver/content.h"

#include <string>

struct CoopTrial {
    int wavesAgreed = 0, specials = 0, revivals = 0, handOvers = 0, alone = 0, differences = 0;
    std::uint64_t frames = 0;
};

// The seed decides heroes, enemies, lines and what the players do. The first disagreement, with its frame, or
// nothing.
std::string tryTogether(const localserver::Content& content, std::uint64_t seed, CoopTrial& trial);
