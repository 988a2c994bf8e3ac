// Preparation: a fighter gets ready for a great blow, and a dial above his head shows how soon it falls.
// Plain blows don't disturb him; a critical one makes him begin anew another time. A special that hurts him
// does more: he forgets what he wanted, loses a tenth of his health, and stands there for a while.
#pragma once

#include "battle/skills/cast.h"

// From now on until his motion comes to the blow of that number.
void prepare(const Cast& cast, Actor& who, int blow);
bool isPreparing(const Actor& actor);
// A special has hurt him.
void disturb(Actor& who);
