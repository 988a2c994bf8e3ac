// Signs for the finger.
#pragma once

#include "engine/display.h"

// Bobs beneath words that wait for a tap anywhere.
void addTapMark(const Ref<Group>& parent, double x, double y);
// The red arrow over what is to be tapped: its tip comes down to `y`. It catches no finger.
void addTapArrow(const Ref<Group>& parent, double x, double y);
