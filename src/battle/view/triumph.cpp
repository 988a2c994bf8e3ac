/*
 * Runs the closing scene of a fight, step by step. The constructor either watches the boss until
 * he is down or lets the winners celebrate at once; in the first case step counts wait_ down and
 * starts the celebration itself. Meanwhile zoom_ and seen_ glide towards their goals, and step
 * writes both into the ground and the stage, so that these move as one.
 */
#include "battle/view/triumph.h"

#include "battle/view/leaning_stage.h"
#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/sparks.h"

#include <span>

namespace {

constexpr double frontRow = 278, backRow = 226, widest = 210, widestGap = 70;
constexpr Point middle = {screenWidth / 2, 205};  // of the picture
constexpr double closer = 1.12, closest = 1.3, closing = 0.07;

void lineUp(std::span<FigureView*> row, Point centre) {
    std::ranges::sort(row, {}, [](const FigureView* each) { return each->actor().x; });
    auto gaps = double(row.size()) - 1;
    // Five in a row have 4 gaps of 210 / 4 = 52.5, and the first stands 105 left of the centre;
    // two stand the full 70 apart. The inner max keeps a row of one from dividing by zero.
    double apart = std::min(widestGap, widest / std::max(1.0, gaps)), x = centre.x - apart * gaps / 2;
    for (FigureView* each : row)
        each->leapTo({std::exchange(x, x + apart), centre.y});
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

Triumph::Triumph(Ref<Group> fighters, Ref<Group> ground, Ref<Group> stage, std::vector<FigureView*> winners,
                 const FigureView* boss)
    : fighters_(std::move(fighters)),
      ground_(std::move(ground)),
      stage_(std::move(stage)),
      winners_(std::move(winners)),
      seen_(middle) {
    constexpr int fall = 46, stepsOfFrame = 2;  // by then he is down, and no longer who he was
    if (boss) {
        fallen_ = boss->group();
        // At frame 40 there are 2 * 6 = 12 steps to wait; from frame 46 on there are none.
        wait_ = stepsOfFrame * std::max(0, fall - boss->actor().motion->frame());
    }
    wait_ > 0 ? lookAt(boss->actor()) : celebrate();
}

// Who watches him fall stays in the picture.
void Triumph::lookAt(const Actor& boss) {
    // At zoom 1.12 the picture's left edge shows what lies at about 0.107 * seen_.x. A winner at x
    // = 60 therefore holds seen_.x down to 36 / 0.107, about 336.
    constexpr double halfBody = 24, outside = 1 - 1 / closer;
    seen_ = {seenX(boss), seenY(boss) - 50};
    for (const FigureView* winner : winners_)
        seen_.x = std::min(seen_.x, std::max(0.0, winner->place().x - halfBody) / outside);
}

void Triumph::celebrate() {
    // Five winners make 2 behind and 3 in front; four make two equal rows, which move 17.5 apart
    // from the middle to either side.
    std::size_t behind = winners_.size() < 3 ? 0 : winners_.size() / 2;
    // Nobody stands right behind another: his name would lie on that one.
    double aside = 2 * behind == winners_.size() ? widestGap / 4 : 0;
    lineUp(std::span(winners_).first(behind), {middle.x - aside, backRow});
    lineUp(std::span(winners_).subspan(behind), {middle.x + aside, frontRow});
    if (fallen_) fallen_->toBack();  // he may still lie where they cheer
    addLight(fighters_, ground_);
}

void Triumph::step(int steps) {
    for (int i = 0; i < steps; i++) {
        if (wait_ > 0 && --wait_ == 0) celebrate();
        zoom_ += closing * ((wait_ > 0 ? closer : closest) - zoom_);
        if (wait_ > 0) continue;
        seen_.x += closing * (middle.x - seen_.x);
        seen_.y += closing * (middle.y - seen_.y);
    }
    // The shift keeps the point seen_ where it is: at zoom 1.3 and seen_.x = 200, x is -60, and
    // 200 * 1.3 - 60 is 200 again.
    for (const auto& moved : {ground_, stage_}) {
        moved->xScale = moved->yScale = zoom_;
        moved->x = seen_.x * (1 - zoom_);
        moved->y = seen_.y * (1 - zoom_);
    }
}
