// Stamps: small pictures with which the players of a co-op party greet each other. A button opens the strip
// to choose from; what was chosen pops up over a character, here and on the others' devices.
#pragma once

#include "engine/display.h"

#include <functional>
#include <string>

// At (300, 370); the strip opens beside it. `onStamp` gets the name of each stamp chosen.
Ref<Image> newStampButton(const Ref<Group>& parent, std::function<void(const std::string& name)> onStamp);
void closeStampWindow();

// Pops up just above the place, stays a moment and fades. A name that came from another player draws the
// white stand-in when it is none of ours.
Ref<Image> drawStamp(const Ref<Group>& group, double x, double y, const std::string& name);
