// Which skill scripts a fighter has: the fight calls them at the numbered frames of his motions. What each of
// them does stands in data/skills, and for the few that are programs in skill_programs.h.
#pragma once

#include "battle/skills/skill_scene.h"

struct SkillScript {
    std::string name;  // its module: "common.bow.17.func_askill"
    // `target` is whom the actor fights; he may be dead or missing.
    std::function<void(SkillScene& scene, Actor& actor, Actor* target, int action)> run;
};

// Always finds a script: for an unknown module that of the weapon type, or a plain strike, and the log names
// it once.
const SkillScript& findSkill(std::string_view module);
// All modules, in the order of their names.
std::vector<const SkillScript*> allSkills();

struct FighterSkills {
    const SkillScript* attack;
    const SkillScript* special;  // motion "a.skill"
    const SkillScript* second;   // motion "skill1"
    const SkillScript* third;    // motion "skill2"

    // Nothing for motions that call none.
    const SkillScript* of(std::string_view motion) const;
};

FighterSkills skillsOf(const Fighter& fighter);
