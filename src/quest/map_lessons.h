// What a new player learns on the first map: the guide says a few words where the way goes on, and shows to
// the gacha, to the party, or to the name that the party still lacks.
#pragma once

#include "engine/display.h"

#include <vector>

// `next`: the places where the player is expected. `hint`, which says so, is away while the guide speaks.
void teachOnMap(const std::vector<int>& next, const Ref<Group>& hint);
