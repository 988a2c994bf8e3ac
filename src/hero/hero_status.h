// The status plate on the hero's page: his name, and four panels that take turns.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

// `sheet`: his values with all that he wears, as the server works them out.
void addHeroStatus(const Ref<Group>& page, const Hero& hero, const Value& sheet, const Value& master);
