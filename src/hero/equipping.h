// Puts a piece of equipment on a hero, or takes it off, and asks first when somebody else wears it.
#pragma once

#include "server/possessions.h"
#include "ui/main_screen.h"

constexpr int takeOff = -1;  // in place of a piece

struct EquippingHearers {
    std::function<void()> onDone;      // the change is in the player's tables
    std::function<void()> onMistaken;  // it can't be made: what he has and wears was not as it was shown
};
void saveSetEquip(MainScreen& screen, int hero, EquipSlot slot, int equip, EquippingHearers hearers);
