// Health and gauges. Changes are asked for at any time and happen together, at the end of the step.
#include "battle/fight.h"

// Whether it would kill. Two deadly blows in one step both would.
bool Fight::hpUpdateFunc(Actor& actor, double change, bool isTick) {
    assert(std::isfinite(change));
    hpQueue.push_back({&actor, change, isTick});
    // Judged by the health of this moment; changes already waiting in the queue don't count.
    // Whoever is down already gives false.
    return actor.hp > 0 && actor.hp + change <= 0 && !cannotFall(actor);
}

void Fight::hpUpdateResultFunc(const HpChange& change) {
    Actor& actor = *change.chara;
    // An earlier change may have felled him; what comes after it is dropped, healing too.
    if (!actor.aliveFlag) return;
    double points = change.damage;
    if (points > 0 && isRecoveryForbidden(actor)) points = 0;
    actor.hp = std::min(actor.hp + points, actor.sheet.maxhp);
    // Any change, healing too, ends the walk-in: move heads for startXpos only while it isn't 0.
    actor.startXpos = 0;
    // With 30 health, a blow of 50 leaves 1 to whoever cannot fall; anybody else drops to 0 and
    // goes on to deadFunc.
    actor.hp = std::max(actor.hp, cannotFall(actor) ? 1.0 : 0.0);
    if (!change.isTick) tell([&](BattleWatcher& watcher) { watcher.onHp(actor, points); });
    if (actor.hp <= 0) deadFunc(actor);
}

bool Fight::isRecoveryForbidden(const Actor& actor) const {
    return plan.stageRule == StageRule::noRecovery || checkAbn(actor, Status::NoRecovery);
}

void Fight::addEN(Actor& actor, double add) {
    assert(std::isfinite(add));
    enQueue.push_back({&actor, add});
}

void Fight::gainEnergy(Actor& actor, double add, bool isCritical) {
    addEN(actor, add);
    numEffFunc(actor, add, NumberKind::EN, isCritical);
}

double Fight::gaugeFor(const Actor& actor, const GaugeGain& gain) const {
    double own = std::ceil(gain.points + getCharaParams(actor, Stat::energyRecoverPlus) * gain.ownShare);
    // The cap `most` holds for the own part only; the gear's part comes on top. If the own part is
    // 150, the cap 120 and the gear's part 30, the gain is 150.
    return std::min(own, gain.most) + std::ceil(getCharaParams(actor, Stat::energyRecover) * gain.gearShare);
}

void Fight::addENResultFunc(Actor& actor, double add) {
    double before = actor.energy;
    actor.energy = std::clamp(actor.energy + add, 0.0, MAX_ENERGY);
    tell([&](BattleWatcher& watcher) { watcher.onGauge(actor, add); });
    // Only the change that fills the gauge signals; a gain on a full one doesn't.
    if (before < MAX_ENERGY && actor.energy >= MAX_ENERGY) iconFlashCheck(actor);
}

// Signals a special that has become ready.
void Fight::iconFlashCheck(Actor& actor) {
    if (!actor.aliveFlag || actor.specialFlag || !actor.special || actor.energy < MAX_ENERGY) return;
    if (!canCast(actor, 1)) return;
    // Set only after canCast agrees, so that a special refused now can still be signalled by a
    // later call.
    actor.specialFlag = true;
    tell([&](BattleWatcher& watcher) { watcher.onReady(actor); });
}

void Fight::numEffFunc(Actor& actor, double amount, NumberKind kind, bool isCritical) {
    if (!actor.isOnStage) return;
    if (amount > 0 && kind != NumberKind::EN && isRecoveryForbidden(actor)) return;
    tell([&](BattleWatcher& watcher) { watcher.onNumber(actor, amount, kind, isCritical); });
}
