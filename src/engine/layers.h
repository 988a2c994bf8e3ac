// The whole of what is shown: the stage of the game, and above it the layer of native dialogs, which the game
// can't reach. Only the engine includes this.
#pragma once

#include "engine/display.h"

namespace layers {

Ref<Group> root();
Ref<Group> dialogs();
void reset();

// Whether a mask of the object or of a group around it hides that place of the screen.
bool isMasked(const DisplayObject& object, Point screen);

}  // namespace layers
