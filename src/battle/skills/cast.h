// Cast: one call of a skill script, and what the script may ask for.
#pragma once

#include "battle/skills/skill_scene.h"

// Which of his scripts it is: that decides whose powers, level and kind of damage count.
enum class Slot { special, second, third, attack };
// By the name of its module. Motions and scripts count differently: "skill1" calls func_skill2, "skill2"
// func_skill3. Nothing for a name that no motion calls.
constexpr std::optional<Slot> slotOf(std::string_view module) {
    if (module.ends_with(".func_attack")) return Slot::attack;
    if (module.ends_with(".func_askill")) return Slot::special;
    if (module.ends_with(".func_skill2")) return Slot::second;
    if (module.ends_with(".func_skill3")) return Slot::third;
    return {};
}

struct Cast {
    SkillScene& scene;
    Actor& actor;
    Actor* target;  // whom he fights; may be dead or missing
    int number;     // of the motion's frame, or numberOnDeath
    Slot slot;
    const Actor* struck = nullptr;  // by the shot that has just arrived

    // Basic attacks have neither powers nor a level.
    const Fighter::Skill& skill() const { return actor.sheet.skills[std::size_t(slot)]; }
    BlowType kind() const { return slot == Slot::attack ? actor.sheet.attackType : skill().type; }
    double stat(Stat stat) const { return scene.getCharaParams(actor, stat); }
    // What a skill with this power gives back.
    double healing(double power) const {
        return std::ceil(stat(Stat::matk) * 0.1 + stat(Stat::hpRecover) + power);
    }
    // A special stops the fight, and its own timing with it would never end; all else waits.
    bool waitsForSpecials() const { return slot != Slot::special; }
};
