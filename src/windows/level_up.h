// The celebration of a new party level: what it was and what it is, over whatever screen is shown.
#pragma once

#include "engine/value.h"

// `levelup` as the server's replies have it: "b..." before, "a..." after. The player's state takes over the
// new values at once; the header counts to them unless the caller does that himself.
void makeLevelUpView(const Value& levelup, bool noRedraw = false);
