// Preparation: a fighter gets ready for a great blow, and a dial above his head shows how soon it falls.
// Plain blows don't disturb him unless they are critical. A special that hurts him does more: he forgets what
// he wanted, loses a tenth of his health, and stands there for a while.
#pragma once

#include "battle/skills/cast.h"

// From now on for so long, at most until his motion ends.
void prepare(const Cast& cast, Actor& who, double ms);
bool isPreparing(const Actor& actor);
