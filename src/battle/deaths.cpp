/*
 * Takes a fighter out of the fight and books what his fall is worth. deadFunc() lets him cast a
 * last skill, ends his special and statuses, takes his clones with him, then counts him and lays
 * the body down. The kind of death decides the rest: only a loud one sounds or costs the party a
 * star, and an enemy carried over is not tallied again.
 */
#include "battle/fight.h"
#include "chara/motion_names.h"

void Fight::deadFunc(Actor& actor, Death how) {
    if (!actor.aliveFlag) return;
    // Lowered before anything else, so that a further call for him returns at once, whatever the
    // steps below set off.
    actor.aliveFlag = false;
    actor.hp = 0;
    castDeathSkill(actor);
    rebuildSideLists();
    tell([&](BattleWatcher& watcher) { watcher.onDeath(actor, how != Death::loud); });
    if (how == Death::loud) se("common/break");
    endRunningSpecial(actor);
    actor.actionMotion = true;
    endStatuses(actor);
    for (Actor* clone : actor.clonPointa)
        deadFunc(*clone, Death::silent);

    if (!actor.clon) count(actor, how);
    fall(actor);
    if (how == Death::loud && !actor.clon && !fallsForTheStory(actor)) voice(actor, "die");
}

// His last words: a skill that needs him no more.
void Fight::castDeathSkill(Actor& actor) {
    if (!actor.deadSkill) return;
    auto& fighter = static_cast<FightingActor&>(actor);
    if (!canCast(actor, actor.deadSkill)) return;
    const SkillScript* scripts[] = {fighter.skills.special, fighter.skills.second, fighter.skills.third};
    // deadSkill counts from 1, so 2 picks the second script. Setting it to 0 here keeps him from
    // casting twice.
    const SkillScript* script = scripts[std::exchange(actor.deadSkill, 0) - 1];
    // Nor does he cast it again in a later wave.
    if (actor.type == Side::player && !actor.clon) plan.party[std::size_t(actor.index - 1)].deadSkill = 0;
    effectFunc(actor, EffectKind::skill);
    if (script) fighter.run(*script, numberOnDeath);
}

void Fight::count(Actor& actor, Death how) {
    if (actor.type == Side::player) {
        if (how == Death::loud) outcome.survivorStars--;
        return;
    }
    if (how == Death::carriedOver) return;  // counted when he fell
    const Fighter& sheet = actor.sheet;
    outcome.killTally[sheet.masterNo]++;
    for (int item : sheet.drop)
        outcome.dropTally[item]++;
    outcome.goldEarned += sheet.gold;
    if (!sheet.drop.empty() || sheet.gold > 0)
        tell([&](BattleWatcher& watcher) { watcher.onDrop(actor, sheet.drop, sheet.gold); });
}

// The body goes down, fades and is gone.
void Fight::fall(Actor& actor) {
    auto fade = [this, &actor] { tweens.ownTransSet(actor, {.time = 500, .alpha = 0}); };
    if (actor.clon) {
        changeMotion(actor, MotionName::damage);
        return fade();
    }
    if (fallsForTheStory(actor)) {
        tweens.ownTransSet(actor, {.time = 200, .x = actor.x - 80});
        // The empty end makes him hold the last pose; the call without it would lead back to idle.
        return changeMotion(actor, MotionName::die, {});
    }
    if (actor.isChanged && !actor.motion->motions().find(MotionName::die)) changeBody(actor, false);
    changeMotion(actor, MotionName::die, fade);
}
