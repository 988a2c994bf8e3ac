// The cut-in: a hero's portrait that rushes across the screen when he begins his special.
#pragma once

#include "battle/actor.h"
#include "battle/view/battle_time.h"

// The last one gives way. Monsters have none.
void cutinFunc(const Ref<Group>& layer, const Actor& actor, const BattleTime& time);
// The name of the special, for a second.
void showSpecialName(const Ref<Group>& layer, const std::string& name, const BattleTime& time);
