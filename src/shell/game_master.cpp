/*
 * Builds the layers and services, passes events to the current view and carries out view switches.
 * setView merely records a request; play, called once a frame, picks it up in stepSwitch and calls
 * swap under the closed white veil, while a named transition calls swap itself through the
 * callback it got in the constructor. The fader's state ties this together: while it reads `fade`,
 * events are dropped and new requests refused, except those made during a swap.
 */
#include "shell/game_master.h"

#include "engine/log.h"
#include "engine/tween.h"
#include "shell/bgm.h"
#include "shell/fade.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/particles.h"
#include "shell/services.h"
#include "shell/sound_effects.h"
#include "shell/transition.h"
#include "shell/view.h"

namespace {

constexpr int fadeFrames = 5;

GameMaster* running = nullptr;

}  // namespace

GameMaster& gameMaster() { return *running; }

bool ButtonAction(TouchEvent& event) { return gameMaster().ButtonAction(event); }

GameMaster::GameMaster() : all_(Group::make(stage())) {
    running = this;
    for (Ref<Group>* layer : {&back_ui, &camera})
        *layer = Group::make(all_);
    Rectangle::make(back_ui, 0, 0, screenWidth, screenHeight);  // white, for the first fade begins clear
    fade = std::make_unique<Fade>(all_);
    // Creation order is stacking order, which is why the fader is made between `camera` and these.
    for (Ref<Group>* layer : {&front_ui, &status_view, &button_ui, &window_ui, &front_adv, &front_downloader,
                              &front_message, &scene_move_effect, &now_front, &web_view, &touch_effect})
        *layer = Group::make(all_);
    callIf(services.startStore);
    nowLoading = std::make_unique<NowLoading>(all_);
    transition_ = std::make_unique<Transition>(*this, all_, [this] { swap(); });
    sound = std::make_unique<SoundEffects>();
    sound_sensor = std::make_unique<SoundSensor>();
    bgm = std::make_unique<Bgm>();
    tapParticle_ = loadParticles("data/particle/particleTap/");
}

GameMaster::~GameMaster() {
    all_->remove();
    // From here on gameMaster() must not be called.
    running = nullptr;
}

bool GameMaster::setView(const std::string& name, Value post, const std::string& fadeCase) {
    // A view that finds in its `init` that it can't be shown may leave at once.
    if (fade->isFading() && !isSwapping_) return false;
    // True here means that the question was passed on, not that a switch is pending. The mark has
    // to be cleared before setView is called again, or it would ask once more.
    if (game.MULTI_MODE) {
        askToLeaveParty(name, post, fadeCase);
        return true;
    }
    View* view = findView(name);
    if (!view) {
        report("no such view: " + name);
        // The fallback goes without the post and the transition. The test of the name ends the
        // recursion when "mode_home" itself is not registered.
        return name != "mode_home" && setView("mode_home");
    }
    nextView_ = view;
    nextName_ = name;
    // A second request before the swap replaces the first view, but inherits its post and
    // transition where it brings none of its own.
    if (!post.isAbsent()) post_ = std::move(post);
    if (!fadeCase.empty()) fadeCase_ = fadeCase;
    for (const auto& layer : {window_ui, now_front, front_message, web_view})
        layer->clear();
    return true;
}

void GameMaster::askToLeaveParty(const std::string& name, const Value& post, const std::string& fadeCase) {
    callIf(services.showAlert, "パーティから退出します\n\nよろしいですか？",
           std::vector<std::string>{"はい", "いいえ"}, [=, this](int selected) {
               if (selected != 0) return;
               game.MULTI_MODE = false;
               setView(name, post, fadeCase);
           });
}

// The order matters: stepSwitch has to see `complete` before the last line turns it into `stop`.
// The view plays before the switch, so a request it makes in its own play is taken up in the same
// frame.
void GameMaster::play() {
    // A named transition holds the fader's state until it has swapped the views.
    if (!transition_->isCovering()) fade->fadePlay();
    if (nowView_) nowView_->play();
    if (nextView_) stepSwitch();
    if (fade->cased == Fade::State::complete) fade->fadeStop();
}

void GameMaster::stepSwitch() {
    status_view->clear();
    if (transition_->isRunning()) return;
    if (!fadeCase_.empty()) {
        // The start waits for `stop`, so a transition doesn't begin in the frame in which a fade
        // completes.
        if (fade->cased == Fade::State::stop) transition_->start(fadeCase_);
        return;
    }
    if (fade->cased == Fade::State::stop) {
        isVeiling_ = true;
        fade->setFade(0, 1, fadeFrames);
    }
    // Opening the veil ends in `complete` too. If `init` has asked for another view meanwhile,
    // isVeiling_ is false then, and the switch waits for `stop` and a new closing fade instead of
    // swapping under a clear veil. With procOff setFade completes at once, so closing, swap and
    // opening all happen in this one call.
    if (isVeiling_ && fade->cased == Fade::State::complete) {
        isVeiling_ = false;
        swap();
        fade->setFade(1, 0, fadeFrames);
        fade->fadeOn();
    }
}

void GameMaster::swap() {
    // Taken out first: `final` and `init` may ask for the next switch already.
    View* next = std::exchange(nextView_, nullptr);
    Value post = std::exchange(post_, Value::object());
    fadeCase_.clear();
    // Lets `final` and `init` call setView although a named transition still holds the fader in
    // `fade`.
    isSwapping_ = true;
    final();
    nowView_ = next;
    nowName_ = nextName_;
    // The new visit has to exist before `init`, which may tie timers to it; the old view's visit
    // has been ended by final() above.
    next->visit = std::make_shared<Visit>();
    next->init(post);
    isSwapping_ = false;
}

void GameMaster::final() {
    if (!nowView_) return;
    nowView_->final();
    // Ended after the view's own `final`, which can therefore still use its visit.
    nowView_->visit->endLife();
}

bool GameMaster::touch(TouchEvent& event) {
    if (fade->isFading()) return false;
    // Without a view the touch still counts as handled; false is kept for a running fade.
    if (!nowView_) return true;
    nowView_->touch(event);
    if (event.phase == TouchEvent::Phase::began && game.TOUCH_EFF) sparkle(event);
    return true;
}

void GameMaster::sparkle(const TouchEvent& event) {
    auto emitter = Emitter::make(touch_effect, tapParticle_, event.x, event.y);
    tweenTo(emitter, {.time = 1500, .alpha = 0, .onEnd = [emitter] { emitter->remove(); }});
}

bool GameMaster::ButtonAction(TouchEvent& event) {
    if (fade->isFading()) return false;
    if (nowView_) nowView_->ButtonAction(event);
    return true;
}

// The one gate for system and device events; a null answer drops the event.
View* GameMaster::listener() const { return fade->isFading() ? nullptr : nowView_; }

void GameMaster::onSystem(SystemEvent event) {
    if (View* view = listener()) view->onSystem(event);
}

void GameMaster::onOrientationChange(const Value& event) {
    if (View* view = listener()) view->onOrientationChange(event);
}

void GameMaster::onTilt(const Value& event) {
    if (View* view = listener()) view->onTilt(event);
}

void GameMaster::onCollision(const Value& event) {
    if (View* view = listener()) view->onCollision(event);
}

void GameMaster::onShake(const Value& event) {
    if (View* view = listener()) view->onShake(event);
}
