/*
 * Runs seven skill scripts, each bound to its module name in the table at the end. A script is
 * called once for each numbered frame of the motion and picks its step by cast.number, mostly a
 * sound at 1 and the deed at 2. What takes longer than a call goes on in callbacks: the run comes
 * back through onEnd, the note bobs by restarting its own animation, and the beam keeps two timers
 * going. These callbacks hold their own copy of the Cast, because the call that made them has
 * returned by then, while pictures are held by reference to the one on the stage.
 */
#include "battle/skills/skill_programs.h"
#include "battle/skills/stagecraft.h"
#include "chara/character_data.h"
#include "chara/motion_names.h"

namespace {

// The fighter's number is the folder: number 10007 and "skill2" give "10007/skill2".
std::string ownSound(const Actor& actor, std::string_view name) {
    return std::to_string(actor.sheet.no) + "/" + std::string(name);
}

// 10006: the weakest gets what it costs.
void shareBread(const Cast& cast) {
    if (cast.number == 1) cast.scene.voice(cast.actor, "skill3");
    // The amount is the hpRecover stat plus the first power, without the tenth of matk that
    // cast.healing would add.
    if (cast.number == 2) shareLife(cast, cast.stat(Stat::hpRecover) + cast.skill().power[0], 1);
}

// 10007: runs right through them and off the field, and comes back from behind.

std::vector<Actor*> anyGroup(const Cast& cast) {
    // Every opponent joins on a draw of 0, and the whole round is repeated while nobody has
    // joined. With two opponents, draws of 1 and 1 lead to another round, draws of 1 and 0 give a
    // group of the second alone.
    std::vector<Actor*> group;
    auto all = allOpponents(cast);
    // No opponents means no draws at all. The limit of 101 rounds keeps bad luck from holding up
    // the game; after it the group may be empty, and crackArmour then does nothing.
    for (int draws = 0; group.empty() && !all.empty() && draws < 101; draws++)
        std::ranges::copy_if(all, std::back_inserter(group),
                             [&](Actor*) { return cast.scene.random(0, 1) == 0; });
    return group;
}

void crackArmour(const Cast& cast) {
    const auto& power = cast.skill().power;
    for (Actor* who : anyGroup(cast)) {
        // power[1] is the chance and power[0] the amount. Each one is checked separately, and the
        // sound comes once for each who fails to resist. A power of 40 becomes -40 on def for ten
        // seconds.
        if (!cast.scene.checkLvPar(power[1], cast.skill().lv, *who, cast.kind())) continue;
        cast.scene.setAbnormal(*who, Status::buff, {.time = 10000, .power = -power[0], .stat = Stat::def});
        cast.scene.se("common/buff_down");
    }
}

void runThrough(const Cast& cast) {
    Actor& actor = cast.actor;
    if (cast.number == 1) cast.scene.se(ownSound(actor, "skill2"));
    if (cast.number != 2) return;
    cast.scene.voice(actor, "skill3");
    auto all = allOpponents(cast);
    double sum = 0;
    for (const Actor* who : all)
        sum += who->y;
    // Facing and home are noted before he moves, since by the time comeBack runs his own x is
    // already off the field.
    int facing = actor.cd();
    Point home{actor.x, actor.y};
    auto comeBack = [cast, facing, home] {
        Actor& runner = cast.actor;
        // He is put beyond the opposite edge to enter from behind. Facing 1, he leaves at 160 +
        // 260 = 420 and comes in again from 160 - 260 = -100.
        runner.x = 160 - 260 * facing;
        animate(cast, runner,
                {.time = 600, .x = home.x, .y = home.y, .onEnd = [&runner] { runner.noDamage = false; }});
        // The armour cracks as the way back begins; only the end of that way makes him vulnerable
        // again.
        crackArmour(cast);
    };
    // Set before the first run and cleared by the end of the second, so it covers both runs of 600
    // ms.
    actor.noDamage = true;
    // He runs at the average height of the opponents: 240 and 280 give 260. Without opponents the
    // sum is 0, and the fixed 265 avoids a division by zero.
    animate(cast, actor,
            {.time = 600,
             .x = 160 + 260 * facing,
             .y = sum > 0 ? sum / double(all.size()) : 265,
             .onEnd = comeBack});
}

// 10009: a barrier against magic for the two who stand in front.
void raiseShields(const Cast& cast) {
    if (cast.number == 1) cast.scene.voice(cast.actor, "skill3");
    if (cast.number != 2) return;
    auto allies = cast.scene.getInRangeTarget(cast.actor, Whom::allies, Shape::all);
    if (allies.empty()) return;
    // In front means nearest to the other side. If the opponents are the enemy side, that is the
    // greatest x: of 40, 90 and 120 the barrier goes to 120 and 90. For the other side it is the
    // smallest x.
    bool areLeft = SkillScene::opponents(cast.actor) == Side::enemy;
    std::ranges::stable_sort(allies, [&](Actor* a, Actor* b) { return areLeft ? a->x > b->x : a->x < b->x; });
    // The minimum matters with a single ally: a plain resize to 2 would append a null pointer,
    // which the loop below would dereference.
    allies.resize(std::min<std::size_t>(allies.size(), 2));
    for (Actor* ally : allies)
        cast.scene.setAbnormal(*ally, Status::magicAbsorption,
                               {.time = 10000,
                                .maxbarrier = cast.skill().power[0] * 5,
                                .barrierType = "m",
                                .absorbsIntoEN = true});
    cast.scene.se("common/buff_up");
}

// 10010: a slow note breaks the shots that it meets.

void breakShot(const Cast& cast, StagePicture& shot) {
    // The check is made against whoever fired the shot. A shot without a master can't be checked
    // and stays whole, though the sound below is played all the same.
    if (shot.master &&
        cast.scene.checkLvPar(cast.skill().power[0], cast.skill().lv, *shot.master, cast.kind())) {
        // Two notes that meet are both gone, but not before each has touched the other.
        if (shot.breaksShots) {
            shot.time = 2;
        } else {
            shot.hp = 0;
        }
    }
    cast.scene.se("10010/skill2");
}

// Every 700 ms the swing changes its sign: around 200 with a swing of 22 the note goes to 222,
// then 178, then 222 again. The middle is passed on unchanged, so the path doesn't drift. The note
// is held by reference and has to be the one on the stage.
void bob(const Cast& cast, StagePicture& note, double middle, double swing) {
    animate(cast, note,
            {.time = 700, .y = middle + swing, .onEnd = [=, &note] { bob(cast, note, middle, -swing); }});
}

void slowNote(const Cast& cast) {
    const Actor& actor = cast.actor;
    if (cast.number == 1) cast.scene.voice(cast.actor, "skill2");
    if (cast.number != 2) return;
    int facing = actor.cd();
    StagePicture note = still(pictureFolder(actor.sheet.figure.kind.id) + "/note.png");
    note.xScale = note.yScale = 0.75;
    note.breaksShots = true;
    standBefore(note, actor, 20, -15);
    // The local note ends with this call, so the flight and the bobbing must work on the reference
    // that add returns.
    StagePicture& flying = cast.scene.add(note);
    // It meets shots and not fighters, and heads for a point 400 ahead at its own height; the rise
    // and fall comes from bob.
    cast.scene.moveFunc(cast.actor, flying,
                        {.hits = Shot::Hits::shots,
                         .hp = 1000,
                         .speed = 1.5,
                         .x = actor.x + 400 * facing,
                         .y = note.y,
                         .rotation = -90.0 * facing,
                         .onHitShot = [cast](StagePicture& shot) { breakShot(cast, shot); }});
    bob(cast, flying, note.y, 22);
}

void silenceMagic(const Cast& cast) {
    if (cast.number == 1) cast.scene.voice(cast.actor, "skill3");
    if (cast.number != 2) return;
    auto all = allOpponents(cast);
    if (all.empty()) return;
    // Played once before the checks, so it is heard even if everybody resists.
    cast.scene.se("common/buff_down");
    const auto& power = cast.skill().power;
    for (Actor* who : all) {
        if (!cast.scene.checkLvPar(power[0], cast.skill().lv, *who, cast.kind())) continue;
        // power[0] is the chance, power[1] the length in seconds: 8 becomes 8000 ms.
        cast.scene.setAbnormal(*who, Status::magicIntercept, {.time = power[1] * 1000});
        // A clone that fails the check dies of it at once. The flag keeps deadFunc from being
        // called for one already dead.
        if (who->clon && who->aliveFlag) cast.scene.deadFunc(*who);
    }
}

// 10011: leaps among them, and nobody stays on his feet.
void leapAmongThem(const Cast& cast) {
    SkillScene& scene = cast.scene;
    Actor& actor = cast.actor;
    if (cast.number == 1) scene.se(ownSound(actor, "skill2"));
    if (cast.number == 2) {
        scene.voice(actor, "skill3");
        // The goal when there is no middle to be found. Otherwise he lands 40 beside the middle
        // and up to 70 above or below it: a middle at y 250 gives 180 to 320.
        Point goal{160.0 + actor.d() * 80, 280};
        if (auto middle = middleOfOpponents(cast))
            goal = {middle->x + actor.d() * 40, middle->y + scene.random(-70, 70)};
        leap(cast, goal.x, goal.y, 200);
    }
    // Those around him are looked up at this frame and not at the leap, so his place at this
    // moment counts. Each of them gets his own check.
    if (cast.number == 3)
        for (Actor* who : scene.getInRangeTarget(actor, Whom::opponents, Shape::around))
            if (scene.checkLvPar(cast.skill().power[0], cast.skill().lv, *who, cast.kind()))
                scene.setAbnormal(*who, Status::stop, {.time = 2000, .type = StatusType::stun});
}

// 10011: a beam that costs him nearly all his health, as long as he can hold it.

bool holdsBeam(const Cast& cast) {
    // The loss of health set in beam() serves as the clock, the motion shows whether he was
    // interrupted. When either is gone, the beam is over.
    return cast.scene.checkAbn(cast.actor, {Status::continuedDamage, StatusType::hpDecrease}) &&
           cast.actor.motion->name() == MotionName::special;
}

void endBeam(const Cast& cast, StagePicture& beam) {
    // A dead fighter must not be sent back to idle; for him just the picture is taken away.
    if (cast.actor.aliveFlag) {
        cast.scene.specialEndFunc(cast.actor);
        cast.scene.changeMotion(cast.actor, MotionName::idle);
    }
    cast.scene.remove(beam);
}

void shootFromBeam(const Cast& cast, const StagePicture& beam) {
    const Actor& actor = cast.actor;
    StagePicture coin = still(pictureFolder(actor.sheet.figure.kind.id) + "/14_coin1.png");
    coin.x = actor.x;
    coin.y = beam.y;
    // Too small and too transparent to be seen: the coin carries the hit, while the beam is what
    // the player watches.
    coin.xScale = coin.yScale = 0.001;
    coin.alpha = 0;
    cast.scene.moveFunc(
        cast.actor, cast.scene.add(coin),
        {.hp = 10, .speed = 10, .x = actor.x + 320 * actor.cd(), .y = beam.y, .onHit = [cast](Actor& who) {
             strike(cast, {&who}, cast.stat(Stat::matk) + cast.skill().power[0]);
         }});
    cast.scene.se("common/damage_magic");
    endPresentation(cast);
}

// Shots wait for the specials of others, the beam's end does not.
void keepShooting(const Cast& cast, StagePicture& beam) {
    // Checked before every shot, so an interrupted beam doesn't fire once more.
    if (!holdsBeam(cast)) return endBeam(cast, beam);
    shootFromBeam(cast, beam);
    cast.scene.ownTransSet(beam, {.time = 600, .holdsInSpecials = true, .onEnd = [cast, &beam] {
                                      // watchBeam may have ended the beam during these 600 ms.
                                      // Without this test endBeam would run a second time and put
                                      // him back to idle out of some later motion.
                                      if (beam.isOnStage) keepShooting(cast, beam);
                                  }});
}

// Looks every 50 ms, so that the beam disappears soon after he lets go and not just when the next
// shot is due.
void watchBeam(const Cast& cast, StagePicture& beam) {
    if (!holdsBeam(cast)) return endBeam(cast, beam);
    after(cast, 50, beam, [cast, &beam] { watchBeam(cast, beam); });
}

void beam(const Cast& cast) {
    if (cast.number != 1) return;
    Actor& actor = cast.actor;
    cast.scene.voice(actor, "a.skill");
    cast.scene.se(ownSound(actor, "askill"));
    // Has to come before keepShooting, whose first check asks for this very status and would end
    // the beam at once. 6000 ms with a shot every 600 make about ten shots.
    cast.scene.setAbnormal(actor, Status::continuedDamage,
                           {.time = 6000, .type = StatusType::hpDecrease, .par = 90});
    StagePicture light = animated(pictureFolder(actor.sheet.figure.kind.id) + "/beam", 3, 0, 1);
    light.xScale = 3 * actor.cd();
    light.yScale = 1.7;
    // Half of the width at scale 3, less 30 so that the beam overlaps him: a width of 100 gives
    // 120.
    standBefore(light, actor, light.width * 1.5 - 30, -13);
    StagePicture& shown = show(cast, light);
    keepShooting(cast, shown);
    watchBeam(cast, shown);
}

}  // namespace

// The ending of a name also decides the slot, by slotOf, and with it whose powers and level the
// script reads: func_askill those of the special, func_skill3 those of the third.
std::vector<SkillProgram> barehandedPrograms() {
    return {{"10006.func_skill3", shareBread},   {"10007.func_skill3", runThrough},
            {"10009.func_skill3", raiseShields}, {"10010.func_skill2", slowNote},
            {"10010.func_skill3", silenceMagic}, {"10011.func_skill3", leapAmongThem},
            {"10011.func_askill", beam}};
}
