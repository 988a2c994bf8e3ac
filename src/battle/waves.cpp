// How a wave begins: everybody is built anew, with what he has left.
#include "battle/fight.h"
#include "chara/motion_names.h"

void Fight::setupWave() {
    // Waves count from 1, the vector from 0. An empty wave breaks off before anything of the last
    // one is cleared.
    const auto& enemies = plan.waves[std::size_t(wave - 1)];
    if (enemies.empty()) return breakOff("nobody stands in wave " + std::to_string(wave));

    if (plan.isShared) random.beginSharedWave();
    cloneQueue.clear();
    attackQueue.clear();
    hpQueue.clear();
    enQueue.clear();
    tweens.clear();
    runningSpecials.clear();
    clearStage();
    outcome.damagePlayer.clear();
    outcome.damageEnemy.clear();
    outcome.wave = wave;
    timeLeft = plan.timeLimit;
    playerIndex = enemyIndex = 1;
    walkOut = isArrowShown = isDecided = isWaveLost = false;

    isSpawning = true;
    spawnWaveActors(enemies);
    isSpawning = false;
    wait(250);
    tell([&](BattleWatcher& watcher) { watcher.onWave(wave); });
    lastActors.clear();
    removedPictures.clear();
}

// Unseen until the fight begins; the fallen at 0 leave the stage.
constexpr double unseen = 0.01;

void Fight::spawnWaveActors(const std::vector<Fighter>& enemies) {
    for (const Fighter& fighter : plan.party) {
        Actor& actor = enter(Side::player, fighter, carriedPlayers);
        // The fallen are listed too, so party keeps the order and length of plan.party.
        party.push_back(&actor);
        if (rulesBindPlayers()) setRuleBarrier(actor);
    }
    for (const Fighter& fighter : enemies) {
        Actor& actor = enter(Side::enemy, fighter, carriedEnemies);
        setRuleBarrier(actor);
        if (auto status = statusNamed(fighter.resist))
            setAbnormal(actor, *status, {.time = StatusEntry::forWholeBattle});
    }
    // What the enemies carried serves for this one wave and is forgotten before the next;
    // carriedPlayers is not reset here.
    carriedEnemies.reset();
    formUp(Side::enemy);
    formUp(Side::player);
    giveInToLostFight();
}

// Builds one fighter, walking and nearly unseen, and settles whether he takes part. With a carried
// record his hp and energy come from there, and halving is not considered.
Actor& Fight::enter(Side side, const Fighter& fighter, const std::optional<Carried>& carried) {
    Actor& actor = createChara(side, fighter);
    actor.alpha = unseen;
    changeMotion(actor, MotionName::walk);
    if (carried) {
        // Carried fighters are found by their index. Who is missing from the record enters with 0
        // hp and so goes the way of the fallen below.
        auto left = carried->find(actor.index);
        actor.hp = left == carried->end() ? 0 : left->second.hp;
        actor.energy = left == carried->end() ? 0 : left->second.energy;
    } else if (isHalfHealthy(actor)) {
        actor.hp /= 2;
    }
    if (actor.hp > 0) return actor;
    // This replaces the faint alpha from above. beginWave shows those whose aliveFlag is set, so a
    // fallen one without it stays at 0.
    actor.alpha = 0;
    actor.deadSkill = 0;
    deadFunc(actor, carried ? Death::carriedOver : Death::silent);
    return actor;
}

// Everybody stands in his line: the fight begins.
void Fight::beginWave() {
    mode = FightMode::running;
    for (const auto& actor : actors)
        if (actor->aliveFlag) actor->alpha = 1;
}
