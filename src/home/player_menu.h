// The player's menu over the home: who he is, and a list of what he can set, read and ask for.
#pragma once

#include "ui/main_screen.h"

void makeSettingWindow(MainScreen& home);
