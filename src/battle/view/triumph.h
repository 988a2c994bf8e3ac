// Triumph: how the winners of a fight are seen: they leap together as for a picture, the camera closes in on
// them, light turns behind them, and sparks fly.
#pragma once

#include "battle/view/figure_view.h"

class Triumph {
public:
    // Light lies behind the `fighters`; `ground` and `stage` are what the camera moves. `winners` from the
    // hindmost to the foremost.
    Triumph(const Ref<Group>& fighters, Ref<Group> ground, Ref<Group> stage,
            const std::vector<FigureView*>& winners);
    void step(int steps);

private:
    Ref<Group> ground_, stage_;
    double zoom_ = 1;
};
