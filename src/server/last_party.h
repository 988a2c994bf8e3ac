// The party that stood ready last, kept on the device for all kinds of fights: a hero's number for each of
// its five places, 0 where nobody stands.
#pragma once

#include <array>

using PartyPlaces = std::array<int, 5>;

PartyPlaces lastParty();
void keepLastParty(const PartyPlaces& heroes);
