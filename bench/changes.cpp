// What it costs to raise, hold, let go and remove each of many objects that move. Ten times as many should
// cost ten times as much.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/layers.h"
#include "engine/steps.h"
#include "engine/tween.h"

#include <algorithm>

namespace {

void measure(int count) {
    std::vector<Ref<Group>> objects;
    std::vector<TweenId> moves;
    std::vector<TimerId> waits;
    auto build = [&] {
        for (int i = 0; i < count; i++) {
            objects.push_back(Group::make(stage()));
            tweenTo(objects.back(), {.time = 1e9, .x = 100});
            moves.push_back(tweenTo(objects.back(), {.time = 1e9, .alpha = 0}));
            waits.push_back(after(1e9, objects.back(), [] {}));
        }
    };
    auto change = [&] {
        for (int i = 0; i < count; i++) {
            auto& object = objects[std::size_t(i * 7919 % count)];  // in no order
            object->toFront();
            cancelTween(moves[std::size_t(i)]);
            cancel(waits[std::size_t(i)]);
            pauseTweens(object);
            cancelTweens(object);
        }
        for (auto& object : objects)
            object->remove();
    };
    std::vector<double> times;
    for (int i = 0; i < 5; i++) {
        objects.clear();
        moves.clear();
        waits.clear();
        build();
        times.push_back(typical(1, change));
    }
    std::sort(times.begin(), times.end());
    print("changes-" + std::to_string(count), times[2], "ms");
    steps::resetClock(false);
    layers::reset();
}

}  // namespace

void changes() {
    measure(1000);
    measure(10000);
}
