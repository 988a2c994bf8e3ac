// NumberShow: the numbers that rise from whoever was hit or healed. A fighter shows one every twelve steps,
// in their order, so that a flurry of blows can be read.
#pragma once

#include "battle/battle_watcher.h"
#include "battle/view/battle_time.h"

#include <array>
#include <deque>

class NumberShow {
public:
    NumberShow(Ref<Group> layer, const BattleTime& time) : layer_(std::move(layer)), time_(time) {}

    // `feet`: where he is seen.
    void add(const Actor& actor, Point feet, double amount, NumberKind kind, bool critical);
    void step(int steps);
    void clear() { waiting_.clear(); }

private:
    struct Number {
        double x, y, rise;
        bool isAtBody;
        double amount;
        NumberKind kind;
        bool critical;
    };
    struct Line {
        std::deque<Number> numbers;
        int pause = 0;              // steps until the next one
        double size = 0, half = 0;  // of the last one, and half its width
        bool isAside = false;
        std::array<Ref<Group>, 2> atBody;  // the last one in the middle, and aside
    };
    void show(const Number& number, Line& line) const;
    bool touchesOther(const Ref<Group>& number, const Line& own) const;

    Ref<Group> layer_;
    const BattleTime& time_;
    std::map<int, Line> waiting_;  // by the fighter's serial
};
