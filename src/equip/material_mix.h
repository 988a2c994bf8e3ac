// Makes evolution material that is missing from the next lower kind.
#pragma once

#include "ui/main_screen.h"

void makeMixPopup(MainScreen& screen, int material, int owned, int needed, std::function<void()> onDone);
