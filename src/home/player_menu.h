// The player's menu over the home: who he is, and a list of what he can set, read and ask for.
#pragma once

#include "home/home_screen.h"

void makeSettingWindow(HomeScreen& home);
