// What a gacha features: a hero who wears it, and below him the three pieces in turn, with their stats and
// skills.
#pragma once

#include "engine/display.h"

#include <vector>

constexpr double pickupHeight = 260;

// `pickup`: the numbers of hero, weapon, armour and helmet. Its upper edge lies at the layer's origin.
void addPickup(const Ref<Group>& layer, std::vector<int> pickup);
