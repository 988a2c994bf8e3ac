// Fights that nobody has thought of: parties, waves, levels and rules drawn from all that the game has.
#pragma once

#include "battle/battle_plan.h"
#include "engine/random.h"
#include "localserver/content.h"

// The same seed gives the same fight. Its party is led by a player who calls specials and walks on at times
// of his own, unless AUTO is on.
BattlePlan drawFight(const localserver::Content& content, std::uint64_t seed);
// With the weapon as the content describes it. Throws when he can't fight.
Fighter fighterOf(const localserver::Content& content, const Value& sheet);
