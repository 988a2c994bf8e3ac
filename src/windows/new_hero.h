// A hero joins the party: his portrait comes out of the light, he speaks, and a tap tells who he is.
#pragma once

#include "engine/value.h"

#include <functional>
#include <vector>

// The first of the entries ({type "newHero", no}) is presented; one that tells of a rise in rank is not. It
// lies above all screens and outlives them; the music is silent until it is over.
void stagingHeroes(const std::vector<Value>& list, std::function<void()> onEnd = {});
