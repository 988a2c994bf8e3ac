/*
 * Drives a fight step by step. Each step plays the stage, then passTime() counts down the wait and
 * moves the mode on, and last the watchers are told. On the stage, fighters and shots go first;
 * what they ask for gathers in queues, which applyQueues() empties before victory is checked.
 * Motions play after that, so anything they queue waits for the next step.
 */
#include "battle/fight.h"

#include "battle/coop/shared_fight.h"
#include "engine/log.h"

Fight::Fight(Battle& battle, BattlePlan itsPlan)
    : plan(std::move(itsPlan)),
      scene(battle),
      random(plan.seed, std::move(plan.draws), plan.keepsDraws),
      autoFlag(plan.isAuto) {
    // A broken plan still yields a Fight, already lost. With several faults the first message
    // stands, since breakOff() ignores later calls.
    if (plan.party.empty()) breakOff("nobody is in the party");
    if (plan.timeLimit <= 0) breakOff("the fight has no time limit");
    if (plan.waves.empty()) breakOff("there is nobody to fight");
}

void Fight::step() {
    if (isHeld || mode == FightMode::paused) return;
    steps++;
    if (mode != FightMode::setup) playStage();
    if (plan.drawsMustSuffice && !random.exhausted().empty())
        breakOff("no draws left for the range " + random.exhausted());
    passTime();
    tell([](BattleWatcher& watcher) { watcher.onStep(); });
}

// Fighters act first; then come delayed blows, then whatever was asked for: copies, attacks, health, gauges.
void Fight::playStage() {
    // Relies on the order of FightMode: the modes from won on no longer move the fighters.
    if (mode < FightMode::won) updateActors();
    tweens.ownTransPlay();
    if (isRunning()) {
        applyQueues();
        winCheckFunc();
    }
    playMotions();
}

static void followMaster(Actor& shadow) {
    const Actor& master = *shadow.master;
    shadow.x = master.x + shadow.px;
    shadow.y = master.y + shadow.py;
    shadow.imgXScale = master.imgXScale;
    shadow.imgYScale = master.imgYScale;
}

void Fight::updateActors() {
    // Taken once, so that everybody in this step goes by the same answer, even if one of them
    // starts a special meanwhile.
    bool wasSpecialRunning = isSpecialRunning();
    stageNow = mainGroup;  // others may come and go meanwhile
    for (StageObject* object : stageNow) {
        if (!object->isOnStage) continue;
        if (object->objtype == StageObject::Kind::picture) {
            auto& picture = static_cast<FlyingPicture&>(*object);
            picture.depth = picture.y + picture.height / 2 + (picture.adjY ? picture.adjY + 1 : 0);
            if (picture.shot && picture.motionPlayFlag) stepShot(picture);
            continue;
        }
        auto& actor = static_cast<Actor&>(*object);
        actor.depth = SkillScene::targetY(actor);
        if (actor.isShadow)
            followMaster(actor);
        else if (actor.aliveFlag)
            behave(actor, wasSpecialRunning);
        if (isRunning() && !wasSpecialRunning) countDownStatuses(actor);
    }
    sortByDepth();
}

// In the order of the fighters' places, players first. What an entry adds to its own queue is lost.
template <typename Entry, typename Apply>
static void applyQueue(std::vector<Entry>& queue, Apply&& apply) {
    if (queue.empty()) return;
    auto entries = std::move(queue);
    // Stable, so several entries of one fighter keep the order in which he asked.
    std::ranges::stable_sort(
        entries, {}, [](const Entry& entry) { return std::pair(entry.chara->index, -entry.chara->d()); });
    for (Entry& entry : entries)
        apply(entry);
    entries.clear();
    // Hands the emptied vector back to reuse its memory, which overwrites whatever was added
    // meanwhile.
    queue = std::move(entries);
}

// The order lets a blow take effect in the step that strikes it: attacks fill the queues for
// health and gauges, which come after them. Each agreement with the other devices stands just
// before its queue is applied, when the entries are in.
void Fight::applyQueues() {
    applyQueue(cloneQueue, [&](CloneWish& wish) { createClonResult(*wish.chara, wish.clone); });
    applyQueue(attackQueue, [&](Attack& attack) { attackResultFunc(attack); });
    if (shared) shared->agreeOnHealth();
    applyQueue(hpQueue, [&](HpChange& change) { hpUpdateResultFunc(change); });
    if (shared) shared->agreeOnGauges();
    applyQueue(enQueue, [&](EnergyChange& change) { addENResultFunc(*change.chara, change.add); });
}

// A frame of a motion costs two units of its counter, so figures move thirty times a second.
void Fight::playMotions() {
    stageNow = mainGroup;
    for (StageObject* object : stageNow) {
        Actor* actor = asActor(object);
        if (!actor || !actor->isOnStage || !actor->motionPlayFlag) continue;
        // At speed 1 the counter reaches 1, plays, drops to -1 and needs two more steps; at speed
        // 4 two frames play in every step.
        actor->motionFrame += getCharaParams(*actor, Stat::animSpeed);
        for (; actor->motionFrame >= 1; actor->motionFrame -= 2)
            actor->motion->playFrame();
    }
}

// What follows a state by itself.
void Fight::passTime() {
    if (mode == FightMode::victoryPose) winInitFunc();
    // With waiting at 3, two steps return here and the third changes the mode.
    if (waiting > 0 && --waiting > 0) return;
    switch (mode) {
        case FightMode::setup:
            return party.empty() ? setupWave() : beginWave();
        case FightMode::waveWon:
            return nextWaveFunc();
        case FightMode::nextWave:
            // A lost wave that was paid for keeps its number and is set up again.
            if (!isWaveLost) wave++;
            mode = FightMode::setup;
            return setupWave();
        case FightMode::victory:
            mode = FightMode::victoryPose;
            return wait(3000);
        case FightMode::victoryPose:
            mode = FightMode::won;
            return;
        case FightMode::defeat:
            mode = FightMode::defeatPose;
            return loseInitFunc();
        case FightMode::defeatPose:
            mode = FightMode::defeatWait;
            return wait(2000);
        case FightMode::defeatWait:
            mode = FightMode::lost;
            return;
        default:
            return;
    }
}

void Fight::breakOff(std::string message) {
    if (outcome.end != BattleEnd::none) return;
    report("a fight was broken off: " + message);
    // The outcome is filled in before onEnd(), so watchers can read it there.
    outcome.end = BattleEnd::broken;
    outcome.message = std::move(message);
    mode = FightMode::lost;
    tell([](BattleWatcher& watcher) { watcher.onEnd(); });
}

void Fight::se(std::string_view sound) {
    tell([&](BattleWatcher& watcher) { watcher.onSound(sound); });
}

void Fight::effectFunc(Actor& actor, EffectKind kind) {
    tell([&](BattleWatcher& watcher) { watcher.onEffect(actor, kind); });
}
