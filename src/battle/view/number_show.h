// NumberShow: the numbers that rise from whoever was hit or healed. A fighter shows one every twelve steps,
// in their order, so that a flurry of blows can be read.
#pragma once

#include "battle/actor.h"
#include "battle/view/battle_time.h"

#include <deque>

class NumberShow {
public:
    NumberShow(Ref<Group> layer, const BattleTime& time) : layer_(std::move(layer)), time_(time) {}

    // `kind`: "strong", "weak", "EN" for the gauge, or nothing.
    void add(const Actor& actor, double amount, std::string_view kind, bool critical);
    void step(int steps);
    void clear() { waiting_.clear(); }

private:
    struct Number {
        double x, y;
        double amount;
        std::string kind;
        bool critical;
    };
    struct Line {
        std::deque<Number> numbers;
        int pause = 0;              // steps until the next one
        double size = 0, half = 0;  // of the last one, and half its width
        bool isAside = false;
    };
    void show(const Number& number, Line& line) const;

    Ref<Group> layer_;
    const BattleTime& time_;
    std::map<int, Line> waiting_;  // by the fighter's serial
};
