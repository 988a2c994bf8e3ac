/*
 * Holds four skills as programs that are called with the number of a motion's frame and act on
 * frames 1 and 2. A frame starts sounds, pictures and blows at once; whatever comes later hangs on
 * timers and hit callbacks, which carry a copy of the cast or references to scene and actor.
 * Values that a skill changes for a while, such as passAtk or the body, are put back by such a
 * timer or by the end of the motion.
 */
#include "battle/skills/skill_programs.h"
#include "battle/skills/stagecraft.h"
#include "chara/motion_names.h"

namespace {

// The first power is the flat part of the blow; later entries mean something different in each
// skill.
double ownPower(const Cast& cast, Stat stat) { return cast.stat(stat) + cast.skill().power[0]; }

// 30401: throws them back and drinks a little of each.

// Life that flows from somebody to the caster: drawn between the two, as long as their distance.
void showStreak(const Cast& cast, const Actor& from) {
    const Actor& actor = cast.actor;
    double x = from.x - actor.x, y = from.y - actor.y;
    StagePicture streak = animated("image/document/bullet/suckbloodB", 2, 0, 7, 1);
    // The picture is centred on the middle of the line between the two, then stretched and turned
    // to cover it.
    streak.x = actor.x + x / 2;
    streak.y = SkillScene::targetY(actor) + y / 2;
    // An offset of 300 by 400 is a distance of 500, so a picture 250 wide gets a scale of 2. A
    // width of 0 would divide by zero.
    if (streak.width > 0) streak.xScale = std::hypot(x, y) / streak.width;
    streak.yScale = 0.5;
    streak.rotation = std::atan2(y, x) * 180 / M_PI;
    standBefore(streak, SkillScene::targetY(cast.target ? *cast.target : actor));
    show(cast, streak);
}

void showThrust(const Cast& cast) {
    const Actor& actor = cast.actor;
    StagePicture thrust = animated("image/document/bullet/suckbloodA", 2, 0, 7, 1);
    thrust.x = actor.x + 20 * actor.cd();
    thrust.y = SkillScene::targetY(actor);
    standBefore(thrust, SkillScene::targetY(cast.target ? *cast.target : actor));
    show(cast, thrust);
}

void dinner(const Cast& cast) {
    SkillScene& scene = cast.scene;
    Actor& actor = cast.actor;
    if (cast.number == 1) scene.voice(actor, "uskill");
    if (cast.number != 2) return;
    scene.se("common/slash");
    auto targets = scene.getInRangeTarget(actor, Whom::opponents, Shape::range);
    if (targets.empty()) return;
    // With matk 1020, hpRecover 50 and a power of 200 this is 352; a fifth of it, 70.4, is rounded
    // up to a drink of 71.
    double life = cast.stat(Stat::matk) * 0.1 + cast.stat(Stat::hpRecover) + cast.skill().power[0];
    double drink = std::ceil(life * 0.2);
    strike(cast, targets, ownPower(cast, Stat::atk), [cast, drink](Actor& who) {
        cast.scene.setAbnormal(who, Status::knockBack, {.time = 200, .power = 100.0 * cast.actor.cd()});
        // Runs once for each opponent who lost health, so three of them give three drinks. The
        // timer belongs to the victim: if he leaves the stage first, there is neither streak nor
        // healing. The caster may have fallen in the meantime and is then not healed.
        after(cast, 250, who, [cast, drink, &who] {
            showStreak(cast, who);
            if (cast.actor.aliveFlag) heal(cast.scene, cast.actor, drink);
        });
    });
    after(cast, 250, actor, [cast] { showThrust(cast); });
}

// 40401: one arrow goes up, and many come down on all of them.

void shootIntoTheSky(const Cast& cast) {
    const Actor& actor = cast.actor;
    StagePicture bolt = animated("image/document/bullet/bulletB", 2, 1, 1);
    standBefore(bolt, actor, 10, -5);
    // Heights grow downwards, so the arrow aims 270 above the target's centre.
    double height = SkillScene::targetY(cast.target ? *cast.target : actor) - 270;
    fly(cast, bolt, 25, {actor.x + 500 * actor.cd(), height}, -90);
}

void strikeFromTheSky(const Cast& cast) {
    cast.scene.se("common/damage_magic");
    auto targets = allOpponents(cast);
    if (targets.empty()) return;
    strike(cast, targets, ownPower(cast, Stat::matk), [cast](Actor& who) {
        if (!cast.scene.checkLvPar(cast.skill().power[1], 1, who, cast.kind())) return;
        // Whoever is under magicDisabled still gets the status, but with a share of 0.
        double share = cast.scene.checkAbn(who, Status::magicDisabled) ? 0 : 20;
        cast.scene.setAbnormal(who, Status::continuedDamage,
                               {.time = 10000, .type = StatusType::hpDecreaseB, .par = share});
    });
}

// Upon the opponents, or where they would stand.
void rain(const Cast& cast) {
    // The fallback lies at x 240 for a d() of 1 and at x 80 for -1, so the rain falls even with
    // nobody to aim at.
    Point aim = middleOfOpponents(cast).value_or(Point{160.0 + 80 * cast.actor.d(), 280});
    StagePicture arrows = animated("image/document/bullet/bulletC", 2, 1, 30, 1);
    arrows.x = aim.x;
    arrows.y = aim.y - 0.4 * arrows.height;
    standBefore(arrows, SkillScene::targetY(cast.actor));
    // The timer hangs on the picture on the stage, so the blow comes only while the rain is there.
    // Targets are chosen at that moment, not when the bow was drawn.
    after(cast, 200, show(cast, arrows), [cast] { strikeFromTheSky(cast); });
}

void clearanceSale(const Cast& cast) {
    SkillScene& scene = cast.scene;
    Actor& actor = cast.actor;
    if (cast.number == 1) {
        scene.voice(actor, "uskill");
        leap(cast, actor.x - 100 * actor.cd(), actor.y, 100, [&scene] { scene.se("common/spell"); });
    }
    if (cast.number == 2) {
        scene.se("common/arrow");
        shootIntoTheSky(cast);
        // Together with the wait in rain, the blow falls 400 ms after this frame.
        after(cast, 200, actor, [cast] { rain(cast); });
    }
}

// 40402: one arrow that no armour stops.

void showPiercingArrow(const Cast& cast) {
    const Actor& actor = cast.actor;
    StagePicture arrow = animated("image/document/bullet/bulletE", 2, 1, 1);
    arrow.xScale = 1.5 * actor.cd();
    arrow.yScale = 1.5;
    standBefore(arrow, actor, 20, -2);
    fly(cast, arrow, 15, {arrow.x + 400 * actor.cd(), arrow.y}, -90.0 * actor.cd());
}

void hundredthArrow(const Cast& cast) {
    SkillScene& scene = cast.scene;
    Actor& actor = cast.actor;
    if (cast.number == 1) scene.voice(actor, "uskill");
    if (cast.number != 2) return;
    scene.se("common/slash");
    auto targets = scene.getInRangeTarget(actor, Whom::opponents, Shape::straightLine);
    if (!targets.empty()) {
        // All of its force passes the defence by.
        double passAtk = actor.passAtk;
        // Blows are judged in the next pass over the attacks, so the raised value has to outlast
        // this call; the timer below restores the old one after 100 ms.
        actor.passAtk = ownPower(cast, Stat::atk);
        for (Actor* target : targets)
            strike(cast, {target}, 0);
        after(cast, 100, actor, [&actor, passAtk] { actor.passAtk = passAtk; });
    }
    scene.se("common/buff_up");
    // The buff and the arrow come even when nobody stands in the line.
    scene.setAbnormal(actor, Status::buff,
                      {.time = 20000, .power = cast.skill().power[1], .stat = Stat::criticalPlus});
    showPiercingArrow(cast);
}

// 70402: becomes the beast of the book, which strikes in his place.

// Cut short, he is himself again at once and goes on with whatever stopped him.
void watchTheBeast(const Cast& cast) {
    Actor& actor = cast.actor;
    // After a regular end he is already changed back, which ends the watch; otherwise it looks
    // again every 10 ms.
    if (!actor.isChanged) return;
    if (actor.motion->name() != MotionName::special) return cast.scene.changeBody(actor, false);
    after(cast, 10, actor, [cast] { watchTheBeast(cast); });
}

void becomeTheBeast(const Cast& cast) {
    SkillScene& scene = cast.scene;
    Actor& actor = cast.actor;
    scene.changeBody(actor, true);
    scene.changeMotion(actor, MotionName::idle);  // the other body begins its special anew
    // Ends as Fight::activateSpecial would, but returns to his own body first, so that the idle
    // motion is played by that one.
    scene.changeMotion(actor, MotionName::special, [&scene, &actor] {
        scene.changeBody(actor, false);
        scene.specialEndFunc(actor);
        scene.changeMotion(actor, MotionName::idle);
    });
    // Must follow the change to the special motion: while he is idle the first look would turn him
    // back at once.
    watchTheBeast(cast);
}

void strikeAsTheBeast(const Cast& cast) {
    SkillScene& scene = cast.scene;
    Actor& actor = cast.actor;
    scene.voice(actor, "a.skill");
    scene.se("common/blow");
    scene.se("common/buff_up");
    const auto& power = cast.skill().power;
    // The powers are, in order, the blow's flat part, the attack buff, the absorption buff and the
    // chance to stun. Buffs and cost apply even if nobody is hit.
    scene.setAbnormal(actor, Status::buff, {.time = 20000, .power = power[1], .stat = Stat::atk});
    scene.setAbnormal(actor, Status::buff, {.time = 20000, .power = power[2], .stat = Stat::hpAbsorption});
    // Of 1000 maxhp he pays 300; with only 200 left he pays 199.
    payWithHealth(scene, actor, actor.sheet.maxhp * 0.3);
    auto targets = scene.getInRangeTarget(actor, Whom::opponents, Shape::straightLine);
    if (targets.empty()) return;
    strike(cast, targets, ownPower(cast, Stat::atk), [cast](Actor& who) {
        if (cast.scene.checkLvPar(cast.skill().power[3], cast.skill().lv, who, cast.kind()))
            cast.scene.setAbnormal(who, Status::stop, {.time = 2000, .type = StatusType::stun});
    });
}

void beastOfPage112(const Cast& cast) {
    const Actor& actor = cast.actor;
    if (cast.number == 1) {
        cast.scene.voice(cast.actor, "uskill");
        // Without a second body that has a special motion he strikes already at frame 1, as
        // himself.
        bool hasBeast = actor.subMotion && actor.subMotion->find(MotionName::special);
        hasBeast ? becomeTheBeast(cast) : strikeAsTheBeast(cast);
    }
    if (cast.number == 2) strikeAsTheBeast(cast);
}

}  // namespace

// The second number of each key is the one that heads the skill's section above.
std::vector<SkillProgram> uniquePrograms() {
    return {{"10003.30401.func_askill", dinner},
            {"10002.40401.func_askill", clearanceSale},
            {"10008.40402.func_askill", hundredthArrow},
            {"10011.70402.func_askill", beastOfPage112}};
}
