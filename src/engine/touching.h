// What Engine tells of the finger. Nobody else includes this.
#pragma once

#include "engine/geometry.h"
#include "engine/touch.h"

namespace touching {

void handle(TouchEvent::Phase phase, Point finger);
void reset();

}  // namespace touching
