// The way into a fight, and what must be right before: stamina enough for it, and room for the equipment that
// it may bring. Otherwise the player reads why not.
#pragma once

#include "engine/value.h"

#include <functional>
#include <string>

class View;

// `quest`: a record with its `stamina`.
bool hasStaminaFor(View& view, const Value& quest);
// Tells that it is too little, and offers more.
void tellOfStamina(View& view);
void checkEquipRoom(View& view, std::function<void()> goOn);

// What "mode_set_party" is opened with, the screen on which a party is chosen for a fight.
struct PartyPost {
    std::string type = "campaign";  // "ordeal", "multi", "crusade"
    // The stage, by its number or its record on the map; the quest (SpecialQuest::reference); the party's
    // number; the opponent, or "boss".
    Value reference = {};
    // Of the crusade alone: how the player's and the others' heroes are after earlier fights, and where they
    // meet.
    Value conditions = {}, enemies = {}, node = {};

    static PartyPost of(const Value& list);
    Value list() const;
};

// `post`: of "mode_battle". The music ends at once.
void goToBattle(Value post, const std::string& transition = "slash");
