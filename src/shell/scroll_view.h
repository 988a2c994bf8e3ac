// ScrollView: the one vertical list of the game. It wraps a group of any height, follows the finger, coasts,
// springs back at its ends, and leaves taps to the buttons within.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/tween.h"

class ScrollView final : public Group {
public:
    struct Bar {
        double fromRight;  // from the view's right edge to the thumb's left side
        Color thumb;
        double width;
        std::optional<Color> track = {};  // without it the thumb can't be dragged
        double widening = 0;              // what the view grows at each side
    };
    // A thin thumb without a track, just within the right edge.
    static Bar thinBar() { return {4, white, 2}; }
    // White on grey, at the right edge.
    static Bar normalBar() { return {12, white, 6, Color{71, 71, 71}, 10}; }

    struct Place {
        double x, top, width, height;  // x is the centre
    };
    struct Options {
        Ref<Group> group;      // the content, at its place in the same coordinates
        Ref<Group> maskGroup;  // receives the list and shows nothing outside of it
        Place controlRect;
        std::optional<Bar> scroll = thinBar();
        bool maskVisible = true;            // false: the caller masks
        std::optional<double> height = {};  // of the content, when it isn't there yet
        std::optional<double> range = {};   // how far it scrolls; else as the height of the content asks
        std::optional<double> yLimit = {};  // how far down the content can be pulled
    };
    static Ref<ScrollView> set(const Options& options);

    bool touchFlag = true;  // false: the list leaves all touches to what lies in it

    // How far the content scrolls, after it has grown or shrunk.
    void setViewHeight(double range) { lowest_ = -range; }
    // Scrolls to that many points from the top, as far as there are any.
    void setYpos(double y, double ms = 400, Ease ease = Ease::outExpo);
    double getYpos() const { return -holder_->y; }
    double getHeight() const { return area_.height; }

protected:
    void dropAll() override;

private:
    Ref<Group> self() { return std::static_pointer_cast<Group>(shared_from_this()); }
    void addTouchArea();
    void addBar(const Bar& bar, double contentHeight);

    void touch(const TouchEvent& event);
    void drag(const TouchEvent& event);
    void release(const TouchEvent& event);
    bool isBeyondEnd() const { return holder_->y > 0 || holder_->y < lowest_; }
    void halt();
    void coast();
    void settle();

    void dragThumb(const TouchEvent& event);
    void followThumb();
    void placeThumb();

    Place area_ = {};
    double lowest_ = 0;  // the offset at the end of the list
    std::optional<double> yLimit_;
    Ref<Group> holder_;  // of the content; its y is the offset, 0 at the top
    Ref<Rectangle> touchArea_, thumb_;

    bool isTouched_ = false;
    double startOffset_ = 0;  // when the finger came down
    double velocity_ = 0;     // points a frame
    double lastMove_ = 0;     // when the finger last moved the list
    TweenId settling_ = 0;
    FrameListener coasting_ = 0, following_ = 0;
};
