#include "battle/view/triumph.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/sparks.h"

#include <span>

namespace {

constexpr double frontRow = 262, backRow = 210, widest = 210;
constexpr Point middle = {screenWidth / 2, 205};  // of the picture
constexpr double closest = 1.3, closing = 0.07;

void lineUp(std::span<FigureView*> row, double y) {
    std::ranges::sort(row, {}, [](const FigureView* each) { return each->actor().x; });
    auto gaps = double(row.size()) - 1;
    double apart = std::min(70.0, widest / std::max(1.0, gaps)), x = middle.x - apart * gaps / 2;
    for (FigureView* each : row)
        each->leapTo({std::exchange(x, x + apart), y});
}

void addLight(const Ref<Group>& fighters, const Ref<Group>& ground) {
    auto light = setImage(fighters, "image/battle/triumph.png", middle.x, middle.y);
    light->toBack();
    light->alpha = 0;
    tweenTo(light, {.time = 500, .alpha = 1});
    repeatMotion(light, 16000, {.rotation = 360});
    for (double time = 300; time < 3000; time += 350)
        after(time, light, [ground] { burstOfSparks(ground, ground->children().size()); });
}

}  // namespace

Triumph::Triumph(const Ref<Group>& fighters, Ref<Group> ground, Ref<Group> stage,
                 const std::vector<FigureView*>& winners)
    : ground_(std::move(ground)), stage_(std::move(stage)) {
    std::vector<FigureView*> all = winners;
    std::size_t behind = all.size() < 3 ? 0 : all.size() / 2;
    lineUp(std::span(all).first(behind), backRow);
    lineUp(std::span(all).subspan(behind), frontRow);
    addLight(fighters, ground_);
}

void Triumph::step(int steps) {
    for (int i = 0; i < steps; i++)
        zoom_ += closing * (closest - zoom_);
    for (const auto& seen : {ground_, stage_}) {
        seen->xScale = seen->yScale = zoom_;
        seen->x = middle.x * (1 - zoom_);
        seen->y = middle.y * (1 - zoom_);
    }
}
