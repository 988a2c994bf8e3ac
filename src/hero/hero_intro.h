// Who a hero is: his large picture, and what is told of him.
#pragma once

#include "engine/display.h"

void showIntroduction(const Ref<Group>& layer, const Value& master);
