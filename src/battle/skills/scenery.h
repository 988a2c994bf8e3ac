// Scenery of skills, by the names that data/skills gives it: light, rocks and marks that touch nobody.
#pragma once

#include "battle/skills/cast.h"

// `at`: whom it is about, the fighter himself or somebody he has hurt.
using Scenery = void (*)(const Cast& cast, Actor& at);

// Nothing for a name that nobody knows.
Scenery findScenery(std::string_view name);
