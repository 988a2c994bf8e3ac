// The bar that the party's luck fills, cell by cell.
#pragma once

#include "engine/display.h"

#include <functional>

// `pause`: the milliseconds before the next cell.
void fillLuckBar(const Ref<Group>& bar, double luck, std::function<int()> pause);
