// The five places of the party: in each a living figure, and what it brings into the fight.
#pragma once

#include "chara/new_chara.h"
#include "windows/condition.h"

#include <functional>
#include <optional>

struct PartyMember {
    int chara = 0;  // the hero
    CharaEquipment look;
    double maxhp = 0, power = 0;
    bool isHelper = false;

    using Condition = FighterCondition;
    std::optional<Condition> condition = {};  // where fights wear the heroes out

    bool operator==(const PartyMember&) const = default;
};

// Where the places stand on the screen.
struct PartyPlace {
    static constexpr double middleY = 231, buttonY = 315;
    static constexpr double x(int place) { return screenWidth / 2 + 62.5 * (place - 3); }
    // Whoever taps the hero or his empty frame means the button beneath.
    static constexpr Box area(int place) { return {x(place) - 31, 160, x(place) + 31, 330}; }
};

// `onChange` is the button beneath a place. The parent holds nothing else.
void showPartySlots(const Ref<Group>& parent, const std::array<std::optional<PartyMember>, 5>& party,
                    std::function<void(int place)> onChange);
// The hero himself, and what he brings.
void addPartyFigure(const Ref<Group>& parent, double x, const PartyMember& member);
void addPartyStrength(const Ref<Group>& parent, double x, const PartyMember& member);
