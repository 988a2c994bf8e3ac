// Numbers that run to a new value.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

// Shows equal steps from one number to the other, `stepTime` ms apart; the last one is exactly `to`.
TimerId countTo(const Ref<DisplayObject>& owner, double from, double to, int steps, double stepTime,
                std::function<void(double)> show);
