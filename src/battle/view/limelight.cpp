/*
 * Fades the dusk over the ground and dims the stage with it, first cancelling the fade before,
 * lest both set one alpha.
 */
#include "battle/view/limelight.h"

void Limelight::begin(const Ref<Image>& dusk) {
    dusk_ = dusk;
    dusk_->alpha = 0;
    isOn_ = false;
}

void Limelight::turnOn(Side side) {
    darken(true);
    stage_.dim(side);
}

void Limelight::turnOff() {
    darken(false);
    stage_.light();
}

void Limelight::darken(bool isDark) {
    isOn_ = isDark;
    cancelTweens("dusk");
    time_.tr(dusk_, {.time = 100, .alpha = isDark ? 1.0 : 0.0, .tag = "dusk"});
}
