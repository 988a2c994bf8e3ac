// The few skills that are more than rows of data/skills, each a function.
#pragma once

#include "battle/skills/cast.h"

struct SkillProgram {
    // Doesn't compile with a name that no motion calls.
    consteval SkillProgram(std::string_view itsName, void (*itsDeed)(const Cast&))
        : name(itsName), slot(slotOf(itsName).value()), run(itsDeed) {}

    std::string_view name;  // of its module
    Slot slot;
    void (*run)(const Cast&);
};

std::vector<SkillProgram> commonPrograms();
// The skills of weapons that only one hero can carry.
std::vector<SkillProgram> uniquePrograms();
// The skills of heroes without a weapon.
std::vector<SkillProgram> barehandedPrograms();
