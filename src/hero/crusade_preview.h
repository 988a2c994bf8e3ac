// Who waits at a step of the crusade's ladder, and what is left of them.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

// `enemies`: their numbers with `hp` and `energy` of 100; `node`: the step's `no`, and `name` or `power`.
void showCrusadePreview(const Ref<Group>& page, const Value& enemies, const Value& node);
