/*
 * Holds skills shared by kinds of weapon and two casts of a dragon, bound to their module names at
 * the end. The weapon skills do their work within the call for a frame. The orbs go through three
 * stages: raiseOrbs hangs them up, a timer calls throwOrb for each one, and the hit callback
 * strikes and perhaps freezes. The settings of an orb cast are static, because the timers refer to
 * them after the call is over.
 */
#include "battle/skills/skill_programs.h"
#include "battle/skills/stagecraft.h"

namespace {

void shareLight(const Cast& cast) {
    if (cast.number != 1) return;
    cast.scene.voice(cast.actor, "skill_heal");
    // With matk 200, hpRecover 10 and a power of 50 the amount is 20 + 10 + 50 = 80.
    shareLife(cast, cast.healing(cast.skill().power[0]), 2);
}

void thrustAndStepBack(const Cast& cast) {
    Actor& actor = cast.actor;
    if (cast.number == 1) {
        cast.scene.voice(actor, "skill_attack");
        Actor* target = targetOrNearest(cast);
        // Without anybody to hit there is neither sound nor strike; the step back belongs to the
        // next number and still happens.
        if (!target) return;
        cast.scene.se("common/slash");
        strike(cast, {target}, cast.stat(Stat::atk) + cast.skill().power[0]);
    }
    if (cast.number == 2) {
        actor.actionMotion = true;
        // Backwards is against his facing: from x 200, facing 1, he lands at 150.
        leap(cast, actor.x - 50 * actor.cd(), actor.y, 300);
    }
}

// What it will be is up to the rod; it never heals the healthy.
void blessByChance(const Cast& cast) {
    if (cast.number != 1) return;
    SkillScene& scene = cast.scene;
    Actor& actor = cast.actor;
    scene.voice(actor, "skill_baff_e");
    double power = cast.skill().power[0];
    // 1 is the healing, so at full health the draw starts at 2. A wounded fighter has four
    // possible gifts, a healthy one three.
    int gift = scene.random(actor.hp >= actor.sheet.maxhp ? 2 : 1, 4);
    if (gift == 1) return heal(scene, actor, cast.healing(power));
    constexpr Stat stats[] = {Stat::matk, Stat::def, Stat::mr};
    scene.se("common/buff_up");
    // Gifts 2, 3 and 4 become indices 0, 1 and 2, so the upper limit of the draw must grow or
    // shrink with this list.
    scene.setAbnormal(actor, Status::buff, {.time = 20000, .power = power, .stat = stats[gift - 2]});
}

// Orbs of ice around the dragon: they hang for a second, then fly straight on and freeze whom they hurt.
struct Orb {
    // Offsets from the dragon: ahead is mirrored by his facing, a negative down is above him, and
    // nearer changes the depth at which the orb is drawn, not its place.
    double ahead, down, nearer;
};

// The factor multiplies matk for each orb, and freezeTime is in milliseconds.
struct OrbCast {
    std::vector<Orb> orbs;
    double scale, factor, freezeTime;
};

void throwOrb(const Cast& cast, const OrbCast& kind, StagePicture& orb) {
    SkillScene& scene = cast.scene;
    auto freeze = [cast, time = kind.freezeTime](Actor& who) {
        double level = cast.skill().lv;
        // The skill's level is both the chance and the level of the check: at level 30 it is 30
        // and 30. It is made for those whom strike reports as hurt.
        if (cast.scene.checkLvPar(level, level, who, cast.kind()))
            cast.scene.setAbnormal(who, Status::stop, {.time = time, .type = StatusType::freeze});
    };
    auto hit = [cast, freeze, factor = kind.factor](Actor& who) {
        strike(cast, {&who}, cast.stat(Stat::matk) * factor, freeze);
        cast.scene.se("common/slash");
    };
    int facing = cast.actor.cd();
    // Aims 400 beyond the orb's own place at its own height, so each orb flies level and they keep
    // their formation.
    scene.moveFunc(cast.actor, orb,
                   {.hp = 100,
                    .speed = 12,
                    .x = orb.x + 400 * facing,
                    .y = orb.y,
                    .rotation = -90.0 * facing,
                    .onHit = hit});
}

void raiseOrbs(const Cast& cast, const OrbCast& kind) {
    if (cast.number != 1) return;
    const Actor& actor = cast.actor;
    cast.scene.se("common/spell");
    for (const Orb& place : kind.orbs) {
        StagePicture orb = animated("image/document/bullet/bulletG", 4, 1, 1);
        orb.x = actor.x + place.ahead * actor.cd();
        orb.y = actor.y + place.down;
        orb.xScale = kind.scale * actor.cd();
        orb.yScale = kind.scale;
        standBefore(orb, SkillScene::targetY(actor) + place.nearer);
        StagePicture& hanging = show(cast, orb);
        // The timer needs the picture on the stage, not the local orb, which is gone after this
        // round of the loop.
        after(cast, 1000, hanging, [cast, &kind, &hanging] { throwOrb(cast, kind, hanging); });
    }
}

void twoOrbs(const Cast& cast) {
    // One orb 47 ahead and 135 up, one 70 behind and 25 up. Each does full matk and freezes for
    // five seconds.
    static const OrbCast kind{{{47, -135, -105}, {-70, -25, 5}}, 0.7, 1, 5000};
    raiseOrbs(cast, kind);
}

void fiveOrbs(const Cast& cast) {
    // Each does half of matk, so all five on one target make 2.5 times matk before defence,
    // against 2 times for the two big ones.
    static const OrbCast kind{
        {{95, -62, -30}, {80, -120, -30}, {35, -162, -30}, {7, -107, 0}, {-7, -38, 0}}, 0.5, 0.5, 2000};
    raiseOrbs(cast, kind);
}

}  // namespace

std::vector<SkillProgram> commonPrograms() {
    return {{"common.sword.func_skill3", shareLight},
            {"common.spear.10003.func_skill3", thrustAndStepBack},
            {"common.rod.func_skill2", blessByChance},
            {"20505.func_askill", twoOrbs},
            {"20505.func_skill3", fiveOrbs}};
}
