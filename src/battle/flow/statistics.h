// What the result screens offer beside the ways on: who dealt how much damage, and the fight itself for the
// player's guild.
#pragma once

#include "battle/battle_plan.h"
#include "engine/display.h"
#include "engine/life.h"
#include "engine/value.h"

struct DamageDealt {
    std::vector<Fighter> party, enemies;  // of the last wave
    BattleOutcome outcome;
    Value helper;
};
void addStatisticsButton(const Ref<Group>& layer, DamageDealt dealt);

// `script` keeps the fights of this mode.
void addReplayShareButton(const Ref<Group>& layer, const std::string& script, int replayId,
                          const Owner& visit);
