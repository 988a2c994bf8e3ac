// When a wave is won or lost, and what follows.
#include "battle/fight.h"
#include "chara/motion_names.h"

void Fight::winCheckFunc() {
    auto isBeaten = [](const std::vector<Actor*>& side) {
        // Clones don't keep a side in the fight: one with nobody but clones standing is beaten,
        // and so is an empty one.
        return std::ranges::none_of(side,
                                    [](const Actor* actor) { return actor->aliveFlag && !actor->clon; });
    };
    // When both sides are down at the same check, the players' side counts as the winner.
    bool isWon = isBeaten(sideLists.enemies), isLost = !isWon && isBeaten(sideLists.players);
    bool isTimeUp = !isWon && !isLost && timeLeft <= 0;
    if (isTimeUp) (plan.doesTimeWin ? isWon : isLost) = true;
    // Up to here the result is seen from the players' side. Whoever watches from the enemies' side
    // gets it turned round, a result by time included.
    if (plan.watched == Side::enemy) std::swap(isWon, isLost);

    bool isLast = wave >= int(plan.waves.size());
    // Noted even while a special runs; only the consequences wait for its end. Waves count from 1,
    // so of three waves the third is the last.
    isDecided = isLost || (isWon && isLast);
    if (isSpecialRunning()) return;  // whatever it may be, it waits until that is over
    if (isWon) return isLast ? win() : goOn();
    // In a shared fight a fallen party isn't a defeat yet, but running out of time is. The return
    // below also keeps the clock from counting on.
    isPartyDown = isLost && plan.isShared && !isTimeUp;
    if (isPartyDown) return;  // somebody may come back
    isLost ? lose(isTimeUp) : countDown();
}

// Time stands still while a special runs.
void Fight::countDown() {
    if (++secondSteps < fps) return;
    secondSteps = 0;
    timeLeft--;
}

// The wave is won. The party goes on when the player says so.
void Fight::goOn() {
    fadePictures();
    // Until walkOut or autoFlag is set, this is reached again with each check that finds the wave
    // won. The exchange makes sure that the arrow is told only once. A shared fight doesn't wait
    // for either.
    if (!walkOut && !autoFlag && !plan.isShared) {
        if (!std::exchange(isArrowShown, true)) tell([](BattleWatcher& watcher) { watcher.onArrow(); });
        return;
    }
    walkOut = true;
    isArrowShown = false;
    carriedPlayers.emplace();
    // A copy, so that the loop stays valid if deadFunc changes the list.
    auto standing = sideLists.players;
    for (Actor* actor : standing) {
        if (!actor->aliveFlag) continue;
        if (actor->clon) {
            deadFunc(*actor, Death::silent);
            continue;
        }
        // Before the values are carried over, so that they include the recovery. The fallen get no
        // entry in carriedPlayers.
        waveAutoRecovery(*actor);
        endRunningSpecial(*actor);
        actor->actionMotion = false;
        (*carriedPlayers)[actor->index] = {actor->hp, actor->energy};
    }
    mode = FightMode::waveWon;
    tell([](BattleWatcher& watcher) { watcher.onWaveWon(); });
}

void Fight::nextWaveFunc() {
    mode = FightMode::nextWave;
    wait(750 + 300);
}

// A breath between two waves. It counts at once: the queues wait for nobody any more.
void Fight::waveAutoRecovery(Actor& actor) {
    bool isCrusade = plan.mode == "crusade";
    // In a crusade, 5000 maximum health gives 500 back. Elsewhere only the recovery value counts:
    // 1000 of it gives 250.
    double health = std::ceil(isCrusade ? 0.1 * actor.sheet.maxhp : 0.25 * actor.sheet.hpRecover);
    double energy = isCrusade ? 200 + gaugeFor(actor, {.ownShare = 1})
                              : gaugeFor(actor, {.ownShare = 1, .gearShare = 0.75});
    hpUpdateResultFunc({&actor, health, false});
    numEffFunc(actor, health);
    addENResultFunc(actor, energy);
    numEffFunc(actor, energy, NumberKind::EN);
}

void Fight::win() {
    mode = FightMode::victory;
    fadePictures();
    // Before finish, which copies health and gauges into the outcome; later the recovery would be
    // missing there.
    if (plan.mode == "crusade")
        for (Actor* actor : party)
            if (actor->aliveFlag) waveAutoRecovery(*actor);
    finish(BattleEnd::won);
}

void Fight::lose(bool isTimeUp) {
    if (isLostFight()) {  // which has an ending of its own
        mode = FightMode::defeatWait;
        wait(2000);
    } else if (plan.canContinue) {
        // The fight isn't finished yet: continueFight takes up the offer, and giveUp ends the
        // fight with an outcome.
        isContinueOffered = true;
        return tell([](BattleWatcher& watcher) { watcher.onContinueOffer(); });
    } else {
        mode = FightMode::defeat;
    }
    finish(isTimeUp ? BattleEnd::timeUp : BattleEnd::lost);
}

void Fight::loseInitFunc() {
    fadePictures();
    if (timeLeft <= 0) pauseAll();
}

void Fight::winInitFunc() {
    for (Actor* actor : sideList(plan.watched))
        if (!actor->actionMotion) changeMotion(*actor, MotionName::victory, {});
}

void Fight::fadePictures() {
    for (StageObject* object : mainGroup)
        if (!asActor(object)) fadeAway(static_cast<FlyingPicture&>(*object));
}

void Fight::finish(BattleEnd end) {
    outcome.end = end;
    outcome.timeLeft = timeLeft;
    outcome.partyLeft.clear();
    for (const Actor* actor : party)
        outcome.partyLeft[actor->sheet.dataIndex] = {actor->hp, actor->energy};
    // One entry for each enemy of the first wave. They are filled only if the fight ends in that
    // wave, the fallen included; after a later wave they keep their defaults. Enemy indexes count
    // from 1, so enemy 3 goes to place 2.
    outcome.firstWaveLeft.assign(plan.waves.front().size(), {});
    if (wave == 1)
        for (const auto& actor : actors)
            if (actor->type == Side::enemy && !actor->clon)
                outcome.firstWaveLeft[std::size_t(actor->index - 1)] = {actor->hp, actor->energy};
    outcome.draws = random.drawn();
    outcome.drawList = random.inOrder();
    tell([](BattleWatcher& watcher) { watcher.onEnd(); });
}

// Paid for: the party stands again with full health and gauges; the enemies keep what they have.
void Fight::continueFight() {
    if (!isContinueOffered) return;
    isContinueOffered = false;
    outcome.continues++;
    carriedPlayers.emplace();
    // The whole party gets an entry, the fallen too, unlike in goOn. Of the enemies only those
    // still standing are carried, without clones.
    for (const Actor* actor : party)
        (*carriedPlayers)[actor->index] = {actor->sheet.maxhp, MAX_ENERGY};
    carriedEnemies.emplace();
    for (const Actor* actor : sideLists.enemies)
        if (actor->aliveFlag && !actor->clon) (*carriedEnemies)[actor->index] = {actor->hp, actor->energy};
    isWaveLost = true;
    nextWaveFunc();
}

void Fight::giveUp() {
    // A fight that has its end keeps it, so giving up late can't overwrite the outcome.
    if (outcome.end != BattleEnd::none) return;
    isContinueOffered = isHeld = false;
    mode = FightMode::defeat;
    finish(BattleEnd::gaveUp);
}
