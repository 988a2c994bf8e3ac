// The five places of a party of several players: who stands there, whether he is ready, and the button with
// which a place gets its hero.
#pragma once

#include "windows/party_slots.h"

#include <array>
#include <string>

struct LobbySlot {
    enum class Button { none, choose, fill };

    bool isTaken = false;
    std::optional<PartyMember> hero = {};  // none: he still chooses
    std::string name = {};
    bool isOwn = false, isHost = false, isReady = false;
    bool isNeeded = false;  // without him the party can't set out
    Button button = Button::none;

    bool operator==(const LobbySlot&) const = default;
};

class LobbySlots {
public:
    LobbySlots(const Ref<Group>& parent, std::function<void(int place)> onChoose);
    // Only places that change are drawn anew: what the others do stops no figure in its movement, and takes
    // no button from under a finger.
    void show(const std::array<LobbySlot, 5>& slots);

private:
    struct Place {
        Ref<Group> frame, figure, words;
        std::optional<LobbySlot> slot = {};
    };
    void draw(int place, const Place& there);

    std::array<Place, 5> places_;
    const std::function<void(int place)> onChoose_;
};
