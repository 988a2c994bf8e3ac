// Fade: the white veil under which views are switched. It lies over `back_ui` and `camera`
// and counts in frames. Its state is the game's mark of a running switch: while it reads `fade`, events are
// dropped and no other switch is accepted.
#pragma once

#include "engine/display.h"

class Fade {
public:
    enum class State { stop, fade, complete };

    explicit Fade(const Ref<Group>& parent);

    State cased = State::stop;
    bool isFading() const { return cased == State::fade; }

    // Shows frames + 1 steps between the two alphas, then reads `complete`. Ignored while a fade runs.
    void setFade(double from, double to, int frames);
    void fadePlay();
    void fadeStop();
    // The game's veil is white and always there: no screen changes that yet.
    void setColor(Color colour);
    void fadeOn();
    void fadeOff();
    bool procOff = false;  // views change at once, without a veil
    const Ref<Rectangle>& veil() const { return veil_; }

private:
    Ref<Rectangle> veil_;
    double endAlpha_ = 0, addAlpha_ = 0;
    int stepsLeft_ = 0;
};
