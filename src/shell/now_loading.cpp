#include "shell/now_loading.h"

#include "engine/tween.h"
#include "shell/frame_animation.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "text/rvt_text_data.h"

namespace {

constexpr double middleX = screenWidth / 2, middleY = screenHeight / 2;
constexpr double tickLength = 50;
constexpr int patience = 600;  // ticks: about 30 seconds

void addAnimation(const Ref<Group>& parent, const std::string& name, int pictures, double x) {
    std::vector<std::string> files;
    for (int i = 1; i <= pictures; i++)
        files.push_back("image/loading/" + name + std::to_string(i) + ".png");
    auto animation = newAnim(parent, files);
    animation->x = x;
    animation->xScale = animation->yScale = 0.25;
    transSimpleAnimationFunc(animation);
}

}  // namespace

NowLoading::NowLoading(const Ref<Group>& parent) : group_(Group::make(parent)), shade_(Group::make(group_)) {
    auto catcher = Rectangle::make(shade_, -50, -50, screenWidth + 50, screenHeight + 50, {0, 0, 0, 1});
    catcher->onTouch = catcher->onTap = [](TouchEvent&) { return true; };
    auto band = Rectangle::make(shade_, 0, middleY - 32.5, screenWidth, 65, {0, 0, 0, 170});
    band->stroke = {0, 0, 0, 50};
    band->strokeWidth = 5;
    auto loading = Group::make(group_, middleX, middleY);
    ring_ = setImage(loading, "image/loading/round.png", -50, 0, 0.25);
    addAnimation(loading, "zev", 5, -50);
    addAnimation(loading, "now", 7, 37);
    group_->visible = false;
}

void NowLoading::playFunc() {
    cancel(tick_);
    group_->visible = true;
    countTick();
    tick_ = after(tickLength, group_, [this] { rotateFunc(); });
}

void NowLoading::noimgPlayFunc() {
    group_->visible = true;
    shade_->visible = false;
    countTick();
}

void NowLoading::stopFunc() {
    cancel(tick_);
    shade_->visible = true;
    count_ = 0;
    group_->visible = false;
}

void NowLoading::countTick() {
    count_ = isOpen(game.ALERT) ? 0 : count_ + 1;
    if (count_ == patience) offerToLeave();
}

void NowLoading::offerToLeave() {
    nativeAlert(getTextData(215), getTextData(216), {getTextData(217), getTextData(218)}, [this](int button) {
        count_ = 0;
        if (button == 0) return;
        // The question whether to leave the party would lie beneath the overlay.
        if (game.MULTI_MODE) stopFunc();
        gameMaster().setView("mode_title_server");
    });
}

void NowLoading::rotateFunc() {
    tweenBy(ring_, {.time = tickLength, .rotation = 16});
    playFunc();
}
