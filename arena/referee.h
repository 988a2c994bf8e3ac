// Referee: watches a fight and knows what must always hold. Census: what many fights have shown together.
#pragma once

#include "battle/battle.h"

class Referee final : public BattleWatcher {
public:
    explicit Referee(const Battle& battle) : battle_(battle) {}

    // The first thing that did not hold: "step 312: E2 has -5 of 160 HP".
    const std::string& fault() const { return fault_; }

private:
    struct Seen {
        bool hasArrived = false;
        double x = 0, y = 0;         // of his last deed
        std::uint64_t lastDeed = 0;  // the step in which he last acted, or had come somewhere
        int stepsOnTheSpot = 0;      // since then, with his legs moving
    };

    void onStep() override;
    void onWave(int wave) override;
    void onAction(Actor& actor, std::string_view motion) override;
    void onSpecial(Actor& actor) override;
    void onScript(Actor& actor, std::string_view script, int number) override;
    void onArrow() override { isWon_ = true; }
    void check(const Actor& actor);
    void checkPlace(const Actor& actor, Seen& seen);
    void blame(const Actor& actor, const std::string& what);

    const Battle& battle_;
    std::string fault_;
    std::map<int, Seen> seen_;  // by serial
    std::uint64_t firstStep_ = 0;
    bool isWon_ = false;
};

class Census final : public BattleWatcher {
public:
    void print() const;
    void count(const Battle& battle);

private:
    void onAction(Actor& actor, std::string_view motion) override;
    void onSpecial(Actor& actor) override;
    void onScript(Actor& actor, std::string_view script, int number) override;
    void onHit(const Hit& hit) override;

    std::map<std::string, int> ends_;
    std::map<int, double> damage_;
    std::map<int, int> entries_;
    std::map<std::string, int> skills_;  // "10002 bow skill1"
    std::set<std::string, std::less<>> scripts_;
    std::uint64_t fights_ = 0, steps_ = 0, longest_ = 0;
};
