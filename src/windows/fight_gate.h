// The way into a fight, and what must be right before: stamina enough for it, and room for the equipment that
// it may bring. Otherwise the player reads why not.
#pragma once

#include "engine/value.h"

#include <functional>
#include <string>

class View;

// `quest`: a record with its `stamina`.
bool hasStaminaFor(View& view, const Value& quest);
// Tells that it is too little, and offers more.
void tellOfStamina(View& view);
void checkEquipRoom(View& view, std::function<void()> goOn);

// `post`: of "mode_battle". The music ends at once.
void goToBattle(Value post, const std::string& transition = "slash");
