// The few skills that are more than rows of data/skills, each a function.
#pragma once

#include "battle/skills/cast.h"

struct SkillProgram {
    std::string_view name;  // of its module
    void (*run)(const Cast&);
};

std::vector<SkillProgram> commonPrograms();
// The skills of weapons that only one hero can carry.
std::vector<SkillProgram> uniquePrograms();
// The skills of heroes without a weapon.
std::vector<SkillProgram> barehandedPrograms();
