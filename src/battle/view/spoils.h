// Spoils: the chests and the gold of fallen enemies. Chests lie on the ground until they are tapped or the
// wave ends; then they fly to the counter. Nothing is lost by leaving one.
#pragma once

#include "battle/view/battle_time.h"
#include "engine/clock.h"

#include <string>
#include <vector>

class Spoils {
public:
    // `stage`: where chests lie; `front`: over the fighters; `hud`: with the counters.
    Spoils(Ref<Group> stage, Ref<Group> front, Ref<Group> hud, const BattleTime& time);

    void drop(double x, double y, const std::vector<int>& items, double gold);
    // All that is left, one after another.
    void collectAll();
    // The camera closes in on the winners: chests come with them.
    void followWinners();
    // The next wave has a ground of its own.
    void beginWave();
    // No fighter stands before a chest.
    void toFront() { ground_->toFront(); }

private:
    struct Chest {
        Ref<Image> image;
        Ref<Group> glints;  // they tell that it can be tapped
        int item;
        bool isTaken = false;
    };
    void addChest(double x, double y, int item);
    void collect(std::size_t index, bool isTapped);
    Point counterOnStage() const;
    void arrive();
    void showCount();
    void showGold();

    Ref<Group> stage_, front_, hud_;
    Ref<Group> ground_;  // of this wave, on the stage
    const BattleTime& time_;
    std::vector<Chest> chests_;        // of this wave
    int dropped_ = 0, collected_ = 0;  // of the whole fight
    double goldEarned_ = 0, goldShown_ = 0;
    Ref<Text> count_, gold_;
    TimerId counting_ = 0;
};
