// What is left of a fighter who keeps his wounds from one fight to the next.
#pragma once

#include "engine/display.h"

struct FighterCondition {
    double hp, energy;  // of 100
    bool isEnemy = false;
    bool isDown() const { return hp <= 0; }
    bool operator==(const FighterCondition&) const = default;
};

// Two bars for health and gauge, or the word for who is down.
void addCondition(const Ref<Group>& parent, double x, double y, double width,
                  const FighterCondition& condition, bool withWords = false);
