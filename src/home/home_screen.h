// The home as the windows over it see it.
#pragma once

#include "ui/main_screen.h"

class HomeScreen : public MainScreen {
public:
    using MainScreen::MainScreen;

    std::function<void()> makePlayerStatus;  // draws anew who the player is and what he has
    std::function<void()> loginBonusWindow;  // both calendars
};
