#include "ui/counting.h"

#include "shell/game_master.h"
#include "shell/sound_effects.h"

#include <cmath>

namespace {

// However many numbers run at once.
void tick() {
    constexpr double apart = 60;
    static double last = -apart;
    if (std::abs(gameTime() - last) < apart) return;
    last = gameTime();
    gameMaster().sound->play("sound/ui/count.wav");
}

}  // namespace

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
        if (from != to) tick();
        show(isLast ? to : from + (to - from) * run->step / steps);
    });
    return run->timer;
}
