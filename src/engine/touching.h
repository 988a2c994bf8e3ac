// Where the finger is. Only Engine and Input include this.
#pragma once

#include "engine/geometry.h"
#include "engine/touch.h"

namespace touching {

void handle(TouchEvent::Phase phase, Point finger);
void reset();

}  // namespace touching
