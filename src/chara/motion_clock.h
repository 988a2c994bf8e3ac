// MotionClock: which motion a figure plays and how far it is. It knows no pictures: the fight holds one for
// each fighter, and a CharacterBody shows what it says.
//
// A motion begins with a blend of four frames; frame 1 comes when the blend's 40 ms are over by the clock of
// the host, all others when the host says `playFrame`.
#pragma once

#include "chara/motion_set.h"

#include <cstdint>
#include <functional>

class MotionClock;

// Who steps the clock: a fight, or the figure of a screen.
class MotionHost {
public:
    static constexpr double blendTime = 40;  // ms

    // The host calls `clock.endBlend(start)` after `blendTime`.
    virtual void beginBlend(MotionClock& clock, std::uint32_t start) = 0;
    // The motion has come to a blow.
    virtual void onAction(MotionClock&, const Motion&, int /*number*/) {}

protected:
    ~MotionHost() = default;
};

class MotionClock {
public:
    static constexpr int morphing = 4;  // frames of a blend

    using OnEnd = std::function<void()>;

    MotionClock(MotionHost& host, std::shared_ptr<const MotionSet> motions);

    // Starts a motion with a blend, "idle" in place of one that is missing. A motion that plays already goes
    // on as it is, with the end it was given. `onEnd` comes once, when a motion without loop is over; a
    // missing "die" or "open" is over at once, within the call.
    void change(std::string_view name, OnEnd onEnd = {});
    // As change, also when that motion is still held after its end.
    void restart(std::string_view name, OnEnd onEnd = {});
    // Begins at frame 1, as figures on screens do when they appear.
    void begin(std::string_view name);

    void playFrame();
    void endBlend(std::uint32_t start);

    const Motion* motion() const { return motion_; }  // nothing before the first
    std::string_view name() const { return motion_ ? std::string_view(motion_->name) : std::string_view(); }
    // Below 1 while the figure blends in; goes on counting after the end of a motion without loop.
    int frame() const { return frame_; }
    void setFrame(int frame);  // the pose follows with the next one
    // The frame whose pose is due. A loop that begins anew holds its last one for a frame more.
    int pose() const { return pose_; }
    bool isBlending() const { return isBlending_; }
    // Grows with each start, so that a body knows a new blend from a long frame.
    std::uint32_t starts() const { return starts_; }
    const MotionSet& motions() const { return *motions_; }
    // The figure changes into another: the clock goes on at the same frame with the other's motions.
    void setMotions(std::shared_ptr<const MotionSet> motions);

private:
    void start(std::string_view name, OnEnd onEnd);
    void play(const Motion* motion, int frame, OnEnd onEnd);
    void reach(int frame);

    MotionHost* host_;
    std::shared_ptr<const MotionSet> motions_;
    const Motion* motion_ = nullptr;
    int frame_ = 0, pose_ = 1;
    bool isBlending_ = false;
    std::uint32_t starts_ = 0;
    OnEnd onEnd_;
};
