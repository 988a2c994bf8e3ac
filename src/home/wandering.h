// Figures that walk about by themselves: each waits, strolls or shows off for a while, then thinks of
// something else. No screen lets them do so yet.
#pragma once

#include "chara/new_chara.h"

#include <string>

// `spot` is the group that holds the figure and its shadow; its parent's origin lies on the line about which
// it strolls. `state`: "walk", "wait", "attack", "victory", "damage" or "die"; left open, the figure chooses.
// The next step follows by itself as long as the figure lives.
void wanderStep(const Ref<Group>& spot, const Ref<CharacterObject>& figure, std::string state = "");
