// Puts a piece of equipment on a hero, or takes it off, and asks first when somebody else wears it.
#pragma once

#include "server/possessions.h"
#include "ui/main_screen.h"

constexpr int takeOff = -1;  // in place of a piece

// The player's tables are up to date when `onDone` comes, which it does only after a change.
void saveSetEquip(MainScreen& screen, int hero, EquipSlot slot, int equip, std::function<void()> onDone);
