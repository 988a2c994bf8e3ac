// What a pack of gems is made of and costs, with the button that buys it.
#pragma once

#include "engine/display.h"

struct GemPack;

// The holder goes when the player cancels. The button does nothing by itself; it is grey for what can't be
// bought.
Ref<Group> openPackWindow(const Ref<Group>& holder, const GemPack& pack);
