// The few skills that are more than rows of data/skills, each a function.
#pragma once

#include "battle/skills/cast.h"

struct SkillProgram {
    std::string_view name;  // of its module
    void (*run)(const Cast&);
};

std::vector<SkillProgram> commonPrograms();
// Of the weapons that only one hero can carry.
std::vector<SkillProgram> uniquePrograms();
// Of heroes without a weapon.
std::vector<SkillProgram> barehandedPrograms();
