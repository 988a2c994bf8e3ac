// FrameAnimation: a flip-book of pictures, one shown at a time. It can play itself, one picture a
// frame; the drivers in motions.h and the battle step it more slowly and keep their counters in it.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

class FrameAnimation final : public Group {
public:
    struct Range {
        int startFrame = 0, endFrame = 0;  // outside the flip-book: its first and last picture
        int loop = 0;                      // passes, 0 without end
        bool remove = false;               // with the last pass the animation goes
    };

    // Without a range the last one holds, all pictures without end at first.
    void play(std::optional<Range> range = {}) { start(1, range); }
    void reverse(std::optional<Range> range = {}) { start(-1, range); }
    void playAtFrame(int frame);
    void stop() { stopEachFrame(listener_); }
    // Frames count from 1; one outside the flip-book changes nothing.
    void stopAtFrame(int frame);
    void nextFrame() { turn(1); }
    void previousFrame() { turn(-1); }
    int currentFrame() const { return current_; }
    int totalFrames() const { return int(pictures_.size()); }

    // Names for frames, to be used in place of their numbers. 0 is no frame.
    void setLabels(const std::map<std::string, int>& labels);
    int frameOf(const std::string& label) const;

    struct Drag {
        bool limitX = false, limitY = false;  // keeps that coordinate
        std::optional<Box> bounds = {};
        bool transpose = false;  // for a device held sideways: down is right, right is up; without bounds
        std::function<void(const TouchEvent&)> onPress = {}, onDrag = {}, onRelease = {};
    };
    // Follows the finger from now on, or no longer.
    void setDrag(std::optional<Drag> drag);

    // For whoever steps it from outside.
    double fps = 4;  // ticks a picture
    double speed = 1;
    double animTimer = 0;
    int frame = 0;
    int loop = 0;  // passes, 0 without end

protected:
    void dropAll() override;

private:
    friend Ref<FrameAnimation> newAnim(const Ref<Group>&, const std::vector<std::string>&);

    bool hasFrame(int frame) const { return frame >= 1 && frame <= totalFrames(); }
    void show(int frame);
    void turn(int direction);
    void start(int direction, const std::optional<Range>& range);
    void step();
    void endPass();
    void follow(const Drag& drag, const TouchEvent& event);

    std::vector<Ref<Image>> pictures_;  // a missing one repeats the one before
    int current_ = 1;
    int direction_ = 1;
    Range range_;
    bool isRangeGiven_ = false;
    int passes_ = 0;
    FrameListener listener_ = 0;
    std::map<int, std::string> labels_;
    Point dragStart_;  // where the object was when the finger came down
};

// A first picture that is missing is white.
Ref<FrameAnimation> newAnim(const Ref<Group>& parent, const std::vector<std::string>& files);
