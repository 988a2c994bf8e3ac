// The drawer of buttons with which developers try things out from the home. It slides away by itself.
#pragma once

#include "ui/main_screen.h"

// Nothing in the builds for players.
void addDeveloperPanel(MainScreen& home);
