// Fireworks over a screen that has something to celebrate.
#pragma once

#include "engine/display.h"

// Ten coloured sparks that fly apart from somewhere in the upper part of the screen and go out. They lie at
// that place among the layer's children.
void burstOfSparks(const Ref<Group>& layer, std::size_t place);
