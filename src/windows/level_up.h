// The celebration of a new party level: what it was and what it is, over whatever screen is shown.
#pragma once

#include "engine/value.h"

// What the player has from now on, when the reply brings a `levelup`: "b..." before, "a..." after.
void takeLevelUp(const Value& reply);
// Shows it, when there is one.
void makeLevelUpView(const Value& reply);
