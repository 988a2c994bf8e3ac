// What lives in a battlefield behind the fighters: leaves, dust or snow on the air, and now and then a bird.
#pragma once

#include "engine/display.h"

#include <string>

// Every field may have a folder of its name beside its picture: a particle effect, another one in "spot/" for
// what moves at one place (falling water, smoke), and "bird.png", "bird1.png", ...
void addFieldLife(const Ref<Group>& ground, const std::string& field, bool isMirrored);
