// Whom a row of data/skills is about: "range", "allies around", "first line".
#pragma once

#include "battle/skills/cast.h"
#include "battle/skills/words.h"

using Targets = std::function<std::vector<Actor*>(const Cast&)>;

// Nothing when the next words name nobody.
Targets readTargets(Words& words);
