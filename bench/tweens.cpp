// Five thousand tweens at once.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/display.h"
#include "engine/layers.h"
#include "engine/steps.h"
#include "engine/tween.h"

void tweens() {
    steps::resetClock(false);
    // The 600 measured frames advance the clock by ten seconds, far from the end of any tween. The
    // remainder spreads the tweens over the eases that come before thereAndBack.
    for (int i = 0; i < 5000; i++)
        tweenTo(Group::make(stage()),
                {.time = 1e9, .ease = Ease(i % int(Ease::thereAndBack)), .x = 100, .alpha = 0.5});
    auto frame = [] {
        steps::advanceClock(1000.0 / 60);
        steps::runTimersAndTweens();
    };
    print("tweens-5000", typical(600, frame), "ms");
    steps::resetClock(false);
    layers::reset();
}
