// What a row of data/skills does to somebody: "def - lv for 10", "chance 20: stun for 2".
#pragma once

#include "battle/skills/cast.h"
#include "battle/skills/words.h"

using Deeds = std::function<void(const Cast&, Actor&)>;

// All of them, with the chance that they hang on.
Deeds readDeeds(Words& words, Slot slot);
Deeds readScenery(Words& words);
std::string readSound(Words& words);
