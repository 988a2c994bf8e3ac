/*
 * Sways the world by a strength that shrinks with each step, then sets it back exactly in its
 * place.
 */
#include "battle/view/quake.h"

void Quake::step(int steps) {
    if (strength_ == 0) return;
    // The field comes so much nearer that its edges stay out of sight.
    constexpr double nearer = 0.03, sway = 3.5, swings = 1.9, left = 0.86, least = 0.05;
    constexpr Point middle = {screenWidth / 2, 220};
    time_ += steps;
    double zoom = 1 + nearer * strength_;
    world_->xScale = world_->yScale = zoom;
    world_->x = middle.x * (1 - zoom) + sway * strength_ * std::cos(swings * time_);
    world_->y = middle.y * (1 - zoom) + sway * strength_ * std::sin(1.3 * swings * time_);
    // A blow of strength 1 falls below 0.05 after 20 steps: 0.86 to the 20th is 0.049.
    strength_ *= std::pow(left, steps);
    if (strength_ > least) return;
    strength_ = time_ = world_->x = world_->y = 0;
    world_->xScale = world_->yScale = 1;
}
