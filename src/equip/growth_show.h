// Two small films: a piece gains a star, and six materials fly into a piece that is promoted.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

#include <array>

// They lie over the layer and hold all touches until they end.
void playNewStar(const Ref<Group>& layer, const Equip& before, int star, std::function<void()> onEnd);
void playPromotion(const Ref<Group>& layer, const Equip& before, std::function<void()> onEnd);
