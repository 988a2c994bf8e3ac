// BattlePace: how many steps a displayed frame takes. A slow display takes more of them, up to three times
// the speed of the fight; what is left over stays owed.
#pragma once

class BattlePace {
public:
    double speed = 1;   // as the player chose it
    double adjust = 1;  // slow motion before the end

    // For this frame; asked once a frame.
    int begin();
    // The clock starts anew, after a pause of the application or the set-up of a wave.
    void restart() { lastFrame_ = 0; }

private:
    double lastFrame_ = 0;  // ms of the clock that never jumps
    double owed_ = 0;
    int cappedFrames_ = 0;
};
