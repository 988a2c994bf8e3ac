// Triumph: how the winners of a fight are seen: they leap together as for a picture, the camera closes in on
// them, light turns behind them, and sparks fly. A boss who falls has the picture to himself before that.
#pragma once

#include "battle/view/figure_view.h"

class Triumph {
public:
    // Light lies behind the `fighters`; `ground` and `stage` are what the camera moves. `winners` from the
    // hindmost to the foremost. `boss`: who falls, if there is one.
    Triumph(Ref<Group> fighters, Ref<Group> ground, Ref<Group> stage, std::vector<FigureView*> winners,
            const FigureView* boss);
    void step(int steps);

private:
    void lookAt(const Actor& boss);
    void celebrate();

    const Ref<Group> fighters_, ground_, stage_;
    std::vector<FigureView*> winners_;
    Ref<Group> fallen_;  // the boss
    int wait_ = 0;       // steps
    Point seen_;         // what the camera closes in on
    double zoom_ = 1;
};
