/*
 * Drives the waiting overlay as a loop of short timers. playFunc shows the group, counts a tick
 * and arms a timer; rotateFunc then turns the ring and calls playFunc again, until stopFunc
 * cancels the timer. Both ways of showing share appear and countTick, and with them the same
 * fade-in and the same patience before the offer to leave.
 */
#include "shell/now_loading.h"

#include "engine/tween.h"
#include "shell/frame_animation.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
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

NowLoading::NowLoading(const Ref<Group>& parent)
    : group_(Group::make(parent)),
      catcher_(Rectangle::make(group_, -50, -50, screenWidth + 50, screenHeight + 50, {0, 0, 0, 1})) {
    touchOff(catcher_);
    scene_ = Group::make(group_, middleX, middleY);
    band_ = Rectangle::make(scene_, -middleX, -32.5, screenWidth, 65, {0, 0, 0, 170});
    band_->stroke = {0, 0, 0, 50};
    band_->strokeWidth = 5;
    ring_ = setImage(scene_, "image/loading/round.png", -50, 0, 0.25);
    addAnimation(scene_, "zev", 5, -50);
    addAnimation(scene_, "now", 7, 37);
    group_->visible = false;
}

void NowLoading::playFunc() {
    // A request during a running loop replaces the pending timer; without this, two loops would
    // run side by side and count twice as fast.
    cancel(tick_);
    appear();
    countTick();
    tick_ = after(tickLength, group_, [this] { rotateFunc(); });
}

void NowLoading::noimgPlayFunc() {
    catcher_->visible = band_->visible = false;
    appear();
    countTick();
}

void NowLoading::stopFunc() {
    cancel(tick_);
    catcher_->visible = band_->visible = true;
    count_ = 0;
    closeAlert(std::exchange(offer_, 0));  // there is nothing left to wait for
    // Must be asked while the group is still visible; a second stop in a row then leaves the
    // earlier time as it is.
    if (isShown()) hiddenSince_ = gameTime();
    group_->visible = false;
}

// Several requests in a row are one wait.
void NowLoading::appear() {
    if (isShown()) return;
    group_->visible = true;
    // Shown again within 120 ms of being hidden, the scene keeps its alpha instead of fading in
    // anew. The initial -120 gives 0 - (-120) = 120, so even a wait at time 0 gets the fade.
    if (gameTime() - hiddenSince_ < quickAnswer) return;
    cancelTweens(scene_);
    scene_->alpha = 0;
    tweenTo(scene_, {.time = 80, .delay = quickAnswer, .alpha = 1});
}

void NowLoading::countTick() {
    count_ = openAlerts() > 0 || game.isStoreBusy ? 0 : count_ + 1;
    // The test for equality makes the offer once, as the count passes 600; an open alert or a busy
    // store sets it back to 0.
    if (count_ == patience) offerToLeave();
}

void NowLoading::offerToLeave() {
    auto answer = [this](int button) {
        count_ = 0;
        if (button == 0) return;
        // The question whether to leave the party would lie beneath the overlay.
        if (game.MULTI_MODE) stopFunc();
        gameMaster().setView("mode_title_server");
    };
    offer_ = nativeAlert(getTextData(215), getTextData(216), {getTextData(217), getTextData(218)},
                         std::move(answer));
}

void NowLoading::rotateFunc() {
    tweenBy(ring_, {.time = tickLength, .rotation = 16});
    playFunc();
}
