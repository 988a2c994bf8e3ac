/*
 * Counts the frames of one motion at a time and calls the host when a blend begins or an action is
 * due. After a blended start frame_ climbs from -morphing to 0 and waits there for endBlend, which
 * goes on to frame 1. starts_ grows with each start and tells an old blend or an interrupted
 * motion from the current one.
 */
#include "chara/motion_clock.h"

#include "chara/motion_names.h"

MotionClock::MotionClock(MotionHost& host, std::shared_ptr<const MotionSet> motions)
    : host_(&host), motions_(std::move(motions)) {}

void MotionClock::change(std::string_view name, OnEnd onEnd) {
    // A motion that is already running goes on, and the new onEnd is dropped.
    if (!motion_ || motion_->name != name) start(name, std::move(onEnd));
}

void MotionClock::restart(std::string_view name, OnEnd onEnd) { start(name, std::move(onEnd)); }

void MotionClock::start(std::string_view name, OnEnd onEnd) {
    if (const Motion* next = motions_->find(name)) return play(next, -morphing, std::move(onEnd));
    const Motion* idle = motions_->find(MotionName::idle);
    if (motion_ != idle) play(idle, -morphing, {});
    // Whoever can't fall has fallen; nobody waits for an opening that isn't shown.
    if (onEnd && (name == MotionName::die || name == "open")) onEnd();
}

void MotionClock::begin(std::string_view name) {
    const Motion* first = motions_->find(name);
    play(first ? first : motions_->find(MotionName::idle), 1, {});
}

void MotionClock::play(const Motion* motion, int frame, OnEnd onEnd) {
    assert(motion);  // every set has "idle"
    motion_ = motion;
    frame_ = frame;
    pose_ = 1;
    isBlending_ = frame < 1;
    onEnd_ = std::move(onEnd);
    starts_++;
}

void MotionClock::playFrame() {
    if (!motion_) return;
    if (frame_ >= 1) return reach(frame_ + 1);
    // Frame 0 without a blend is where reach has left a loop; pose_ still holds the last pose.
    if (!isBlending_) {  // a loop begins anew and holds its last pose for one more frame
        frame_ = 1;
        return;
    }
    frame_ = std::min(frame_ + 1, 0);
    if (frame_ == 1 - morphing) host_->beginBlend(*this, starts_);
}

void MotionClock::endBlend(std::uint32_t start) {
    // The end of a blend that another start has overtaken must not push the new motion on.
    if (!isBlending_ || start != starts_) return;
    isBlending_ = false;
    reach(1);
}

void MotionClock::reach(int frame) {
    frame_ = frame;
    pose_ = std::min(frame, motion_->lastFrame);
    // A blow may start another motion or change the whole body.
    auto kept = motions_;
    // kept holds the old set alive while its actions are read, even if one of them calls
    // setMotions.
    const Motion& motion = *motion_;
    std::uint32_t start = starts_;
    for (auto [at, number] : motion.actions)
        if (at == frame) host_->onAction(*this, motion, number);
    // If an action started another motion, frame_ and onEnd_ belong to that one.
    if (start != starts_ || frame < motion_->lastFrame) return;
    // onEnd_ is emptied before it is called, so it runs once and may itself start a motion with a
    // new one.
    if (motion_->loop)
        frame_ = 0;
    else if (auto end = std::exchange(onEnd_, {}))
        end();
}

void MotionClock::setFrame(int frame) {
    frame_ = frame;
    if (frame >= 1) isBlending_ = false;
}

// Frame and start number stay, so the motion goes on in the new body; a shorter one just caps the
// pose.
void MotionClock::setMotions(std::shared_ptr<const MotionSet> motions) {
    const Motion* next = motion_ ? motions->find(motion_->name) : nullptr;
    if (motion_ && !next) next = motions->find(MotionName::idle);
    motions_ = std::move(motions);
    motion_ = next;
    if (motion_) pose_ = std::min(pose_, motion_->lastFrame);
}
