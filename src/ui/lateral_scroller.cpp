/*
 * Moves a strip by touch and by frame. `setScrollLateral` puts one shared scroller behind the
 * area's touch handler and a frame listener: a drag sets position and velocity, and after the
 * release the frames use up the velocity that is left.
 */
#include "ui/lateral_scroller.h"

#include "engine/clock.h"

namespace {

// Velocities are in points a frame. A release at 10 coasts less than 10 / (1 - 0.9) = 100 points,
// and below 0.2 the strip rests.
constexpr double dragShare = 0.75, inertia = 0.9, slowest = 0.2;

class LateralScroller {
public:
    // With a left limit above 0 both limits are equal and pin the content there. It also keeps the
    // lower limit from exceeding the upper, which `std::clamp` requires.
    LateralScroller(const Ref<DisplayObject>& area, const Ref<DisplayObject>& content, double leftLimit,
                    double start)
        : area_(area),
          content_(content),
          leftLimit_(leftLimit),
          rightLimit_(std::max(leftLimit, 0.0)),
          start_(start) {}

    void touch(const TouchEvent& event) {
        using Phase = TouchEvent::Phase;
        if (event.phase == Phase::began) {
            isDragging_ = true;
            velocity_ = 0;
            fingerX_ = event.x;
        } else if (isDragging_ && event.phase == Phase::moved) {
            drag(event);
        } else if (isDragging_ && event.phase == Phase::ended) {
            release();
        }
    }

    // Once a frame; false when the content is gone.
    bool step() {
        if (!alive(content_)) return false;
        if (!isDragging_ && std::abs(velocity_) >= slowest) {
            content_->x += velocity_;
            velocity_ *= inertia;
        }
        keepInside();
        return true;
    }

private:
    void drag(const TouchEvent& event) {
        // Short moves leave the touch to the buttons. `fingerX_` stays at the start meanwhile, so
        // a first move of 16 points shifts the strip by 12.
        if (std::abs(event.x - event.xStart) < start_) return;
        double middle = area_->toScreen({0, 0}).x, half = area_->shownWidth() / 2;
        // Leaving the area sideways ends the drag but keeps the velocity, so the strip coasts on.
        if (std::abs(event.x - middle) >= half) {
            release();
            return;
        }
        setTouchFocus(area_);
        velocity_ = dragShare * (event.x - fingerX_);
        fingerX_ = event.x;
        content_->x += velocity_;
        keepInside();
    }

    void release() {
        dropTouchFocus();
        isDragging_ = false;
    }

    void keepInside() { content_->x = std::clamp(content_->x, leftLimit_, rightLimit_); }

    Ref<DisplayObject> area_, content_;
    const double leftLimit_, rightLimit_, start_;
    double velocity_ = 0, fingerX_ = 0;
    bool isDragging_ = false;
};

}  // namespace

void setScrollLateral(const Ref<DisplayObject>& touchArea, const Ref<DisplayObject>& content,
                      double leftLimit, double start) {
    auto scroller = std::make_shared<LateralScroller>(touchArea, content, leftLimit, start);
    touchArea->onTouch = [scroller](TouchEvent& event) {
        scroller->touch(event);
        return false;
    };
    // Shared, because the callback needs the handle that `onEachFrame` returns only after taking
    // the callback.
    auto listener = std::make_shared<FrameListener>();
    *listener = onEachFrame([scroller, listener] {
        if (!scroller->step()) stopEachFrame(*listener);
    });
}
