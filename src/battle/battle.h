// Battle: the fight itself, state and rules without a picture. It takes a plan, moves on by whole steps of a
// sixtieth of a second, and ends with an outcome. It reads no clock and no state of the game: the same plan
// and the same taps before the same steps give the same fight to the last digit, watched or not.
//
//     Battle battle(plan);
//     while (!battle.isOver()) battle.step();
//     report(battle.outcome());
#pragma once

#include "battle/battle_watcher.h"
#include "battle/fight_mode.h"

struct Fight;

class Battle {
public:
    explicit Battle(BattlePlan plan);
    ~Battle();
    Battle(const Battle&) = delete;
    Battle& operator=(const Battle&) = delete;

    void watch(BattleWatcher& watcher);
    void unwatch(BattleWatcher& watcher);

    void step();
    // How much faster than usual the steps come. Above 5 nobody could follow: pictures and sounds are left
    // out, and statuses last as long as they were given, whoever bears them.
    void setSpeed(double speed);
    bool skip() const;
    bool isOver() const;  // the outcome is known, the last poses are over
    const BattleOutcome& outcome() const;

    FightMode mode() const;
    bool isRunning() const;  // not while the player is asked whether he goes on
    int wave() const;        // from 1
    int waveCount() const;
    int timeLeft() const;  // seconds
    std::uint64_t steps() const;
    // Sums up the whole state: two fights that differ anywhere differ here.
    std::uint64_t checksum() const;

    // What a player does. False: not now.
    bool callSpecial(Actor& actor);
    bool moveOn();                 // the arrow to the next wave
    void fillGauge(Actor& actor);  // for a lesson
    void setAuto(bool on);
    bool isAuto() const;
    void pause();
    void resume();
    void giveUp();         // at the continue offer, or from the pause menu
    void continueFight();  // paid for: everybody stands up again, and the wave begins anew

    // A scene is told between or in waves: nothing moves until it is over, and a running fight counts as
    // paused.
    void hold();
    void release();

    // What stands on the stage, front-most first.
    const std::vector<StageObject*>& stage() const;
    const std::vector<Actor*>& party() const;  // in their places; the fallen too
    bool isSpecialRunning() const;
    bool isDecided() const;  // nothing but that special keeps the fight from its end: time to slow down
    const BattlePlan& plan() const;

private:
    friend class SkillScene;
    friend class SharedFight;
    std::unique_ptr<Fight> fight_;
};
