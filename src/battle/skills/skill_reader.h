// Reads the skill scripts of data/skills; the first lines of weapons.skill tell their language. Each row
// becomes a function once, so that a fight only calls.
#pragma once

#include "battle/skills/cast.h"
#include "battle/skills/skill_choice.h"

// A script with a fault is left out, and the fault told: "weapons.skill:12: ...".
std::vector<SkillScript> readSkills(std::string_view text, const std::string& file,
                                    const std::function<void(const std::string&)>& onFault);
