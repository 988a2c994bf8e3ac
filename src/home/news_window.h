// The news: a list of banners over the home, each with a page of its own. The home's icon opens it, and the
// first visit after a login, as long as the player wants that.
#pragma once

#include "ui/main_screen.h"

// Members stand in the order in which they must be named.
struct NewsCall {
    bool forceOpen = true;  // false: by itself, so not when the player has seen enough today
    int newest = 0;         // the `news.id` of the home's reply; a newer entry than he knows opens it again
    std::function<void()> onDone = {};    // closed, or there was nothing to open
    std::function<void()> onGiveUp = {};  // no answer came; without it `onDone` comes then too
};
void makeInfomationWindow(MainScreen& home, NewsCall call = {});
