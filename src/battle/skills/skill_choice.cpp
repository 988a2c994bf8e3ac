#include "battle/skills/skill_choice.h"

#include "engine/log.h"

namespace {

void strikePlainly(SkillScene& scene, Actor& actor, Actor*, int) {
    auto targets = scene.getInRangeTarget(actor, Whom::opponents, Shape::range);
    if (targets.empty()) return;
    scene.attackFunc(actor, std::move(targets), scene.getCharaParams(actor, Stat::atk),
                     actor.sheet.attackType, actor.sheet.atb);
    scene.se("common/slash");
}

}  // namespace

const SkillScript& findSkill(std::string_view module) {
    static const SkillScript plain{"plain", strikePlainly};
    report("no skill script " + std::string(module));
    return plain;
}

std::vector<const SkillScript*> allSkills() { return {}; }

const SkillScript* FighterSkills::of(std::string_view motion) const {
    if (motion == "attack") return attack;
    if (motion == "skill1") return second;
    if (motion == "skill2") return third;
    return motion.find("a.skill") != motion.npos ? special : nullptr;
}

FighterSkills skillsOf(const Fighter& fighter) {
    const FigureKind& kind = fighter.figure.kind;
    if (kind.weaponType.empty()) {
        return {&findSkill(kind.id + ".func_attack"), &findSkill(kind.id + ".func_askill"),
                &findSkill(kind.id + ".func_skill2"), &findSkill(kind.id + ".func_skill3")};
    }
    std::string common = "common." + kind.weaponType + ".";
    if (fighter.weaponSkillID > 0) common += std::to_string(fighter.weaponSkillID) + ".";
    std::string unique = kind.id + "." + std::to_string(kind.weapon) + ".";
    return {&findSkill(kind.id + "." + kind.weaponType + ".func_attack"),
            &findSkill((kind.hasUniqueWeapon ? unique : common) + "func_askill"),
            &findSkill(common + "func_skill2"), &findSkill(common + "func_skill3")};
}
