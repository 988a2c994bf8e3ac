// What comes from outside the game while it runs: the application goes to the background and returns, ends,
// or a key is pressed. And the front frame, which lies over everything and keeps fingers on the screen.
#pragma once

#include "engine/clock.h"
#include "engine/system.h"

class ApplicationEvents {
public:
    // Touches, frames, system events and keys reach the scene manager from now on.
    ApplicationEvents();
    ~ApplicationEvents();

private:
    void onSystem(SystemEvent event);
    void suspend();
    void resume();
    void followClock();

    // Of the device's clock.
    std::int64_t suspendTime_ = 0;  // 0 as long as the game never slept
    std::int64_t lastFrame_ = deviceSeconds();
    double asleep_ = secondsAsleep();  // until the last frame
    std::uint64_t frameListener_ = 0;
};
