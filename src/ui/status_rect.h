// The bar of four segments with which the party screens show a hero's base values at a glance.
#pragma once

#include "engine/display.h"

#include <string>

// How many segments a value lights; above four it is beyond the scale. "defLUC" runs to 100, all others
// to 40.
int litSegments(const std::string& key, double value);
// Without a height it is 0.15 of the width.
Ref<Group> newStatusRect(const Ref<Group>& parent, double x, double y, const std::string& key, double value,
                         double width = 100, std::optional<double> height = {});
