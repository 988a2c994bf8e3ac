/*
 * Turns a value into a number of lit segments and draws them side by side, the rest in white. A
 * value beyond the scale lights all four and gets a pulsing yellow sheet on top.
 */
#include "ui/status_rect.h"

#include "shell/motions.h"

namespace {

constexpr int segments = 4;
constexpr Color lit = {255, 101, 0}, beyond = {255, 255, 0, 128};

}  // namespace

int litSegments(const std::string& key, double value) {
    double highest = key == "defLUC" ? 100 : 40;
    // Rounds up, so that a small value still lights one: 25 of 40 gives 2.5, hence 3, and only 0
    // or less lights none.
    return int(std::ceil(value / highest * segments));
}

Ref<Group> newStatusRect(const Ref<Group>& parent, double x, double y, const std::string& key, double value,
                         double width, std::optional<double> givenHeight) {
    double height = givenHeight.value_or(0.15 * width), segment = width / segments - 2;
    int count = litSegments(key, value);
    auto bar = Group::make(parent, x, y);
    for (int i = 0; i < segments; i++) {
        auto rectangle =
            Rectangle::make(bar, i * segment, 1 - height / 2, segment, height - 2, i < count ? lit : white);
        rectangle->stroke = black;
        rectangle->strokeWidth = 1;
    }
    // The count is not capped: 50 of 40 gives 5. The sheet comes after the segments, since it
    // takes its width from the filled bar.
    if (count > segments) {
        auto shine = Rectangle::make(bar, -1, 1 - height / 2, bar->width(), height - 2, beyond);
        repeatMotion(shine, 1000, {.ease = Ease::thereAndBack, .alpha = 0.3});
    }
    return bar;
}
