// Health and gauges. Changes are asked for at any time and happen together, at the end of the step.
#include "battle/fight.h"

// The enemy of the fight that is meant to be lost.
bool Fight::cannotFall(const Actor& actor) const {
    return isLostFight() && wave == 3 && actor.type == Side::enemy && actor.index == 1;
}

// Whether it would kill. Two deadly blows in one step both would.
bool Fight::hpUpdateFunc(Actor& actor, double change, bool isTick) {
    hpQueue.push_back({&actor, change, isTick});
    return actor.hp > 0 && actor.hp + change <= 0 && !cannotFall(actor);
}

void Fight::hpUpdateResultFunc(const HpChange& change) {
    Actor& actor = *change.chara;
    if (!actor.aliveFlag) return;
    double damage = change.damage;
    if (damage > 0 && isRecoveryForbidden(actor)) damage = 0;
    actor.hp = std::min(actor.hp + damage, actor.sheet.maxhp);
    actor.startXpos = 0;
    if (cannotFall(actor)) actor.hp = std::max(actor.hp, 1.0);
    actor.hp = std::max(actor.hp, 0.0);
    if (!change.isTick) tell([&](BattleWatcher& watcher) { watcher.onHp(actor, damage); });
    if (actor.hp <= 0) deadFunc(actor);
}

bool Fight::isRecoveryForbidden(const Actor& actor) const {
    return plan.stageRule == StageRule::noRecovery || checkAbn(actor, "NoRecovery");
}

void Fight::addEN(Actor& actor, double add) { enQueue.push_back({&actor, add}); }

void Fight::gainEnergy(Actor& actor, double add, bool isCritical) {
    addEN(actor, add);
    numEffFunc(actor, add, "EN", isCritical);
}

// What an event is worth to him: some points and a share of his own spirit, up to a limit, and a share of
// what his gear adds.
double Fight::gaugeFor(const Actor& actor, double points, double ownShare, double most,
                       double gearShare) const {
    double own = std::ceil(points + getCharaParams(actor, Stat::energyRecoverPlus) * ownShare);
    return std::min(own, most) + std::ceil(getCharaParams(actor, Stat::energyRecover) * gearShare);
}

void Fight::addENResultFunc(Actor& actor, double add) {
    double before = actor.energy;
    actor.energy = std::clamp(actor.energy + add, 0.0, MAX_ENERGY);
    tell([&](BattleWatcher& watcher) { watcher.onGauge(actor, add); });
    if (before < MAX_ENERGY && actor.energy >= MAX_ENERGY) iconFlashCheck(actor);
}

// Signals a special that has become ready.
void Fight::iconFlashCheck(Actor& actor) {
    if (!actor.aliveFlag || actor.specialFlag || !actor.special || actor.energy < MAX_ENERGY) return;
    if (!canCast(actor, 1)) return;
    actor.specialFlag = true;
    tell([&](BattleWatcher& watcher) { watcher.onReady(actor); });
}

void Fight::numEffFunc(Actor& actor, double amount, std::string_view kind, bool isCritical) {
    if (!actor.isOnStage) return;
    if (amount > 0 && kind != "EN" && isRecoveryForbidden(actor)) return;
    tell([&](BattleWatcher& watcher) { watcher.onNumber(actor, amount, kind, isCritical); });
}
