// The window that evolves a piece: what it costs, the star that it gains, and what that has made of it.
#pragma once

#include "ui/main_screen.h"

// `onClose` hears whether the player has pressed the button. It does not come when the piece can't be
// evolved.
void makeEvoWindow(MainScreen& screen, int equip, std::function<void(bool remake)> onClose);
