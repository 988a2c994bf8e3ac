/*
 * Drives a scene through four phases in order: opening while the backdrop tween runs, playing,
 * closing while the group fades, and closed. A frame listener does the work of the playing phase:
 * it begins a step, moves the tails and types the line. A step is over when its line is typed and
 * its effects have ended; a tap or `auto` then moves on, and after the last step finish() starts
 * the fade. The listener's lambda holds the scene alive until close() stops it.
 */
#include "windows/story/story_scene.h"

#include "engine/tween.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/sound_effects.h"
#include "shell/text_helpers.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

constexpr double fadeTime = 500;
// A line of ten letters takes eleven working frames, the last of which finds nothing left to type
// and marks it as typed: 22 frames in all.
constexpr int framesPerLetter = 2;

// What the step says in the player's language; a blank when it says nothing.
std::string lineOf(const Value& step) {
    // Without `text2` a player of another language gets `text`.
    bool isTranslated = game.LangMaster != "ja" && step.has("text2");
    std::string line = withLineBreaks(step[isTranslated ? "text2" : "text"].text(" "));
    replaceAll(line, "mastersname", game.NAME);
    return line;
}

}  // namespace

StoryScene::StoryScene(Value steps, std::function<void()> onStart, std::function<void()> onEnd)
    : steps_(std::move(steps)), onStart_(std::move(onStart)), onEnd_(std::move(onEnd)) {}

void StoryScene::open() {
    group_ = Group::make(gameMaster().front_adv);
    stage_ = std::make_unique<StoryStage>(group_);
    if (alive(game.gameFrontFrame)) game.gameFrontFrame->toFront();
    auto self = shared_from_this();
    group_->onTouch = [self](TouchEvent& event) {
        if (event.phase == TouchEvent::Phase::ended) self->onTouchEnd();
        return true;
    };
    group_->onTap = [](TouchEvent&) { return true; };
    Push(stage_->skip, [self](PressEvent&) { self->skip(true); });
    // Without an owner: it also ends a scene whose group somebody else has removed.
    driver_ = onEachFrame([self] { self->frame(); });
    tweenTo(stage_->backdrop, {.time = fadeTime, .alpha = 1, .onEnd = [self] { self->start(); }});
}

void StoryScene::start() {
    // A skip during the opening tween has already set the phase to closing; the end of that tween
    // must not set it back to playing.
    if (phase_ != Phase::opening) return;
    gameMaster().nowLoading->stopFunc();
    stage_->skip->alpha = 1;
    phase_ = Phase::playing;
    callIf(onStart_);
}

void StoryScene::frame() {
    if (!alive(group_)) return close();
    if (phase_ != Phase::playing || ++frames_ % framesPerLetter) return;
    if (!isBegun_) beginStep();
    stage_->moveTails();
    if (!isTyped_) type();
}

void StoryScene::beginStep() {
    const Value& step = steps_[step_];
    isBegun_ = true;
    line_ = lineOf(step);
    playSounds(step);
    double time = stage_->show(step);
    areEffectsOver_ = time <= 0;
    // The timer carries the number of its step, so that endEffects can tell a late call from one
    // for the present step.
    if (!areEffectsOver_)
        after(time, group_, [self = shared_from_this(), now = step_] { self->endEffects(now); });
}

void StoryScene::playSounds(const Value& step) {
    GameMaster& gm = gameMaster();
    if (step.has("bgm")) {
        std::string track = step["bgm"].text("");
        if (track.empty() || track == "stop") {
            gm.bgm->stop();
        } else {
            gm.bgm->free();
            gm.bgm->loadPlay("bgm/" + track + ".wav", 70);
        }
    }
    // The effect sound of the step before is cut off even when this step brings none; `sound_` is
    // then left at 0.
    gm.sound->stop(std::exchange(sound_, 0));
    if (step.has("se")) sound_ = gm.sound->play("sound/" + step["se"].text("") + ".wav");
}

void StoryScene::endEffects(std::size_t step) {
    if (phase_ != Phase::playing || step != step_) return;
    areEffectsOver_ = true;
    // Typing and effects can end in either order, so both ends try to go on, and advance() refuses
    // the earlier one.
    advanceByItself();
}

void StoryScene::type() {
    stage_->showWindow();
    int length = utf8len(line_);
    int next = isHurried_ ? length : std::min(shown_ + 1, length);
    if (next > shown_) {
        shown_ = next;
        stage_->write(utf8sub(line_, 1, shown_));
        return;
    }
    // No letter was written for an empty line, so the words of the step before would stay on the
    // window.
    if (line_.empty()) stage_->write("");
    isTyped_ = true;
    advanceByItself();
}

void StoryScene::advanceByItself() {
    if (steps_[step_]["auto"].isGiven()) advance();
}

bool StoryScene::advance() {
    if (!isTyped_ || !areEffectsOver_) return false;
    // After the last step `step_` lies past the end. The phase that finish() sets keeps the later
    // frames from using it as an index.
    if (++step_ >= steps_.size()) {
        finish();
        return true;
    }
    shown_ = 0;
    isBegun_ = isTyped_ = areEffectsOver_ = false;
    return true;
}

void StoryScene::onTouchEnd() {
    if (phase_ != Phase::playing) return;
    // A tap that cannot move on yet is kept as a wish to see the whole line at once; type() takes
    // it up on its next call.
    isHurried_ = !advance();
    if (!isHurried_) gameMaster().sound->play("sound/touch.wav");
}

void StoryScene::skip(bool callsBack) {
    // The first call decides: a second one can neither start another fade nor drop the call back.
    if (std::exchange(isSkipped_, true)) return;
    if (!callsBack) onEnd_ = nullptr;
    finish();
}

void StoryScene::finish() {
    if (phase_ >= Phase::closing) return;
    phase_ = Phase::closing;
    // With the group gone there is nothing to fade. The next frame() notices it and closes the
    // scene.
    if (!alive(group_)) return;
    stage_->clear();
    tweenTo(group_, {.time = fadeTime, .alpha = 0, .onEnd = [self = shared_from_this()] { self->close(); }});
}

void StoryScene::close() {
    // The end of the fade and frame() can both lead here, but the call back may run just once. It
    // comes last, when the listener and the group are already gone.
    if (phase_ == Phase::closed) return;
    phase_ = Phase::closed;
    stopEachFrame(driver_);
    group_->remove();
    callIf(std::exchange(onEnd_, nullptr));
}
