// The small marks in the corners of item and hero thumbnails.
#pragma once

#include "engine/display.h"

#include <string>

// In the upper corner at that side; `right` and `bottom` are half the picture's size.
void addCornerMark(const Ref<Group>& thumb, const std::string& file, double side, double bottom);
// Nothing for 0, no attribute.
void addAttributeMark(const Ref<Group>& thumb, int attribute, double right, double bottom);
