// The crusade's chests: opening one, and what a stage may hold.
#pragma once

#include "ui/main_screen.h"

// Opens the chest of the current node and shows what was in it; `onClosed` comes when the player has seen it.
void openTreasure(MainScreen& screen, std::function<void()> onClosed);

// The list of everything that can be found in a stage.
void showDropList(MainScreen& screen, int map);
