// The picker of a party's place: all heroes of the player in a small window.
#pragma once

#include "server/last_party.h"
#include "windows/party_slots.h"

#include <map>

class MainScreen;

struct HeroPicker {
    PartyPlaces party;                                      // who stands there already
    std::map<int, PartyMember::Condition> conditions = {};  // who is down can't come along
    std::function<void(int hero)> onPick = {};              // 0 empties the place
    std::function<void(const Value& hero)> onLook = {};     // he is held: who is he?
    bool isTogether = false;  // of a party of several players: no place is emptied, and none has a number
};
void openHeroPicker(MainScreen& screen, HeroPicker picker);
