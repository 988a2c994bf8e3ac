#include "ui/counting.h"

TimerId countTo(const Ref<DisplayObject>& owner, double from, double to, int steps, double stepTime,
                std::function<void(double)> show) {
    struct Run {
        TimerId timer = 0;
        int step = 0;
    };
    auto run = std::make_shared<Run>();
    run->timer = every(stepTime, owner, [=] {
        bool isLast = ++run->step >= steps;
        if (isLast) cancel(run->timer);
        show(isLast ? to : from + (to - from) * run->step / steps);
    });
    return run->timer;
}
