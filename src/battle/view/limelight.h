// Limelight: a special has the stage to itself. The ground goes dark, and so does everybody without a part
// in it.
#pragma once

#include "battle/view/battle_time.h"
#include "battle/view/stage_view.h"

class Limelight {
public:
    Limelight(StageView& stage, const BattleTime& time) : stage_(stage), time_(time) {}

    // Off, and with a new ground.
    void begin(const Ref<Image>& dusk);
    void turnOn(Side side);  // whose special it is
    void turnOff();
    bool isOn() const { return isOn_; }
    bool isGroundDark() const { return dusk_ && dusk_->alpha >= 1; }

private:
    void darken(bool isDark);

    StageView& stage_;
    const BattleTime& time_;
    Ref<Image> dusk_;  // lies over the ground
    bool isOn_ = false;
};
