// The code and the password with which the player takes his account to another device; the title of that
// device asks for them.
#pragma once

#include "ui/main_screen.h"

void openTransferSettings(MainScreen& home);
