/*
 * Moves the veil's alpha in equal steps, one for each fadePlay, and keeps the state that tells
 * whether a fade runs. setFade starts a run, fadePlay carries it to `complete`, and the caller
 * must then call fadeStop to return to `stop`.
 */
#include "shell/fade.h"

Fade::Fade(const Ref<Group>& parent) : veil_(Rectangle::make(parent, 0, 0, screenWidth, screenHeight)) {}

void Fade::setFade(double from, double to, int frames) {
    if (isFading()) return;
    veil_->alpha = from;
    endAlpha_ = to;
    if (procOff) {
        veil_->visible = false;
        stepsLeft_ = 0;
        cased = State::complete;
        return;
    }
    addAlpha_ = (from - to) / frames;
    stepsLeft_ = frames;
    cased = State::fade;
}

void Fade::fadePlay() {
    if (!isFading()) return;
    if (stepsLeft_ < 0) {
        cased = State::complete;
        return;
    }
    // Counts back from the end: from 0 to 1 in 5 frames gives addAlpha_ -0.2, so the steps show 0,
    // 0.2 and so on up to 1.
    veil_->alpha = std::clamp(endAlpha_ + addAlpha_ * stepsLeft_, 0.0, 1.0);
    stepsLeft_--;
}

void Fade::fadeStop() {
    if (cased == State::stop) return;
    cased = State::stop;
    veil_->alpha = endAlpha_;
    stepsLeft_ = 0;
}

void Fade::setColor(Color colour) { veil_->fill = colour; }

void Fade::fadeOn() {
    if (!procOff) veil_->visible = true;
}

void Fade::fadeOff() {
    if (!procOff) veil_->visible = false;
}
