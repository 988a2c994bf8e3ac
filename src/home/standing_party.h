// The heroes who stand together on the home: up to five, at ease, in a new order at each visit.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

// `heroes`: {no, equip1no, equip2no, equip3no}, the last three being weapon, armour and helmet. Takes the
// place of whoever stands there.
void placeHomeParty(const Ref<Group>& stage, const Value& heroes);
