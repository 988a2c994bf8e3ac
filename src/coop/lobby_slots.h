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
};

class LobbySlots {
public:
    LobbySlots(const Ref<Group>& parent, std::function<void(int place)> onChoose);
    void show(const std::array<LobbySlot, 5>& slots);

private:
    Ref<Group> places_, buttons_;
    const std::function<void(int place)> onChoose_;
    std::array<std::string, 5> pictures_;  // of the buttons
};
