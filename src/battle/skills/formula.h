// Formulas of data/skills: "(atk + power1) * 0.35". Read once, worked out at each blow.
#pragma once

#include "battle/skills/cast.h"
#include "battle/skills/words.h"

using Formula = std::function<double(const Cast&)>;

Formula readFormula(Words& words, Slot slot);
