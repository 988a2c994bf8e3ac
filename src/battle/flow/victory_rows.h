// What grew in a won fight: the party's level and purse, and the equipment of each hero.
#pragma once

#include "battle/battle_plan.h"
#include "engine/display.h"
#include "engine/value.h"

// `level`: the party's before the fight. The top level stands still.
void addPartyGrowth(const Ref<Group>& screen, const Ref<Group>& content, double y, int level,
                    const Value& reply, double gold);
// Five places, filled one after another; a guest of the stage has none.
void addHeroGrowth(const Ref<Group>& content, double y, const std::vector<Fighter>& party, const Value& reply,
                   const Value& helper);
