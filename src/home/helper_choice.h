// The choice of the hero who stands for the player in the lists of others.
#pragma once

#include "ui/main_screen.h"

// `onChange`: another one was chosen, and is in the game's state.
void openHelperChoice(MainScreen& home, std::function<void()> onChange);
