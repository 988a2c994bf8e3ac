// The way to the page on the trader, which the law asks for wherever gems are sold or spent.
#pragma once

#include "engine/display.h"

// Centred on (x, y). Nothing in a build that has no such page.
void addLegalButton(const Ref<Group>& parent, double x, double y);
