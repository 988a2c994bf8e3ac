// Sells equipment or a stack of items: what it brings, a question, and the gold that the player has then.
#pragma once

#include "ui/main_screen.h"
#include "windows/things/owned.h"

// All things are of one kind. `onGone`: they are no longer there as they were shown, by this sale or another
// device.
void makeSellWindow(MainScreen& screen, const std::vector<Owned>& things, std::function<void()> onGone);
