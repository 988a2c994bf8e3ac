// Sells equipment or a stack of items: what it brings, a question, and the gold that the player has then.
#pragma once

#include "ui/main_screen.h"
#include "windows/owned.h"

// All things are of one kind. `onClose` hears whether they were sold; it does not come when the server
// refuses from the start.
void makeSellWindow(MainScreen& screen, const std::vector<Owned>& things,
                    std::function<void(bool sold)> onClose);
