// The window behind the lobby's question mark: what a gacha features, how likely each class of items is, and
// everything that it can give.
#pragma once

#include "engine/display.h"
#include "shop/gacha/gacha.h"

// Closing empties the holder.
void gachaDetailWindow(const Ref<Group>& holder, const Gacha& gacha);
