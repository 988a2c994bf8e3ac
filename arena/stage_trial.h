// How hard the stages are for a party in plain gear, whose grade and promotions grow every twelve levels.
#pragma once

#include "battle/battle_plan.h"
#include "localserver/content.h"

// A hero dressed for his level. Weapon kind 0 is the best that he can carry.
Fighter heroFor(const localserver::Content& content, int no, int level, int weaponKind = 0);
// A stage's enemies and rule; the party is still missing. Level 0 is the stage's own.
BattlePlan stagePlan(const localserver::Content& content, const Value& stage, int level = 0);

// Prints a line for each stage of the campaign: victories, stars, seconds. The five who joined last fight, at
// the stage's own level and with AUTO on.
void tryStages(const localserver::Content& content, int times);
