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

void showLobbySlots(const Ref<Group>& parent, const std::array<LobbySlot, 5>& slots,
                    std::function<void(int place)> onChoose);
