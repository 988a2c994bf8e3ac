// A hero in the list of the player's heroes: his face, and one of four panels about him.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

enum class CardPanel { strength, usable, worn, nature };
CardPanel nextPanel(CardPanel panel);

constexpr double cardHeight = 70;

// Centred on the origin of its parent.
Ref<Group> makeHeroCard(const Ref<Group>& parent, const Hero& hero, CardPanel panel);
