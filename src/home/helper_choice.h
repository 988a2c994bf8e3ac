// The choice of the hero who stands for the player in the lists of others.
#pragma once

#include "home/home_screen.h"

// `onChange`: another one was chosen, and is in the game's state.
void openHelperChoice(HomeScreen& home, std::function<void()> onChange);
