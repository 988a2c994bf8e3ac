// A hero joins the party or rises in rank: his portrait comes out of the light, and he speaks. A tap tells
// who a new one is.
#pragma once

#include "engine/value.h"

#include <functional>
#include <vector>

// The first of the entries is presented: {type "newHero", no} or {type "rankUp", no, rank}. It lies above all
// screens and outlives them; the music is silent until it is over.
void stagingHeroes(const std::vector<Value>& list, std::function<void()> onEnd = {});
