/*
 * Moves a holder group up and down behind a fixed area: its y is 0 at the top and lowest_, a
 * negative number, at the end. A touch runs through drag to release, which either settles at once
 * or lets coast run on each frame until the speed is spent; settle then brings the content back
 * into range. A new touch and setYpos both call halt first, so that no older motion works against
 * them. Meanwhile followThumb keeps the thumb in step, until settle ends that.
 */
#include "shell/scroll_view.h"

#include "shell/services.h"

namespace {

constexpr Color unseen = {0, 0, 0, 1};  // shows nothing, but takes touches
constexpr double dragBegins = 10, tapReach = 20;
constexpr double slack = 0.4;  // the share of a pull beyond an end that shows
constexpr double leastFling = 15;
constexpr double restTime = 100;  // a finger that rests so long before it is lifted throws nothing

}  // namespace

Ref<ScrollView> ScrollView::set(const Options& options) {
    auto view = std::make_shared<ScrollView>();
    Place& area = view->area_ = options.controlRect;
    if (options.scroll) area.width += 2 * options.scroll->widening;
    double height = options.height.value_or(options.group->height());
    // Leaves 5% of the area free below the content: a height of 1000 in an area of 400 scrolls by
    // 1000 - 380 = 620. Content that fits gets 0.
    double range = options.range.value_or(height > area.height ? height - 0.95 * area.height : 0);
    view->lowest_ = -range;
    view->yLimit_ = options.yLimit;
    options.maskGroup->insert(view);
    view->holder_ = Group::make(view);
    view->holder_->insert(options.group);
    options.group->y += 5;
    view->addTouchArea();
    if (options.scroll && range > 0 && height > area.height) view->addBar(*options.scroll, height);
    if (options.maskVisible) {
        options.maskGroup->setMask("image/mask/mask_100.png", area.width / 100, area.height / 100);
        options.maskGroup->mask->x = area.x;
        options.maskGroup->mask->y = area.top + area.height / 2;
    }
    return view;
}

void ScrollView::dropAll() {
    // Both listeners hold a bare this, so they must not run on once the view is gone.
    stopEachFrame(coasting_);
    stopEachFrame(following_);
    Group::dropAll();
}

// Lies over the content and hears every touch without taking it.
void ScrollView::addTouchArea() {
    touchArea_ =
        Rectangle::make(self(), area_.x - area_.width / 2, area_.top, area_.width, area_.height, unseen);
    touchArea_->onTouch = [this](TouchEvent& event) {
        if (touchFlag) touch(event);
        return false;
    };
}

void ScrollView::addBar(const Bar& bar, double contentHeight) {
    double left = area_.x + area_.width / 2 - bar.fromRight;
    // The thumb is to the area as the area is to the content, 400 * 400 / 1000 = 160, but at least
    // 30 points long, or as long as the area where that is less.
    double length = std::max(area_.height * area_.height / contentHeight, std::min(30.0, area_.height));
    if (bar.track) Rectangle::make(self(), left, area_.top, bar.width, area_.height, *bar.track);
    thumb_ = Rectangle::make(self(), left, area_.top, bar.width, length, bar.thumb, 2);
    if (!bar.track) return;
    thumb_->onTouch = [this](TouchEvent& event) {
        if (touchFlag) dragThumb(event);
        return touchFlag;
    };
}

void ScrollView::touch(const TouchEvent& event) {
    if (event.phase == TouchEvent::Phase::began) {
        halt();
        dropTouchFocus();
        isTouched_ = true;
        startOffset_ = holder_->y;
        velocity_ = 0;
        followThumb();
    } else if (isTouched_) {
        event.isOver() ? release(event) : drag(event);
    }
}

void ScrollView::drag(const TouchEvent& event) {
    double way = event.y - event.yStart;
    if (std::abs(way) < dragBegins) return;
    // The buttons beneath hear no more of this touch.
    setTouchFocus(touchArea_);
    double offset = startOffset_ + way;
    if (std::abs(offset) > tapReach) callIf(services.cancelLongPress);
    double inside = std::clamp(offset, lowest_, 0.0);
    // With lowest_ at -600, an offset of -700 has its inside part at -600 and shows at -600 + 0.4
    // * -100 = -640.
    double shown = inside + slack * (offset - inside);
    if (yLimit_) shown = std::min(shown, *yLimit_);
    // exchange returns the old place, so the speed is the step made by the latest drag event.
    velocity_ = shown - std::exchange(holder_->y, shown);
    lastMove_ = gameTime();
}

void ScrollView::release(const TouchEvent& event) {
    isTouched_ = false;
    dropTouchFocus();
    bool isTap = std::abs(event.x - event.xStart) <= tapReach && std::abs(event.y - event.yStart) <= tapReach;
    bool hasRested = gameTime() - lastMove_ > restTime;
    if (isTap || hasRested || isBeyondEnd() || velocity_ == 0) return settle();
    // A slow throw is raised to 15 points a frame and keeps its direction: -3 becomes -15. Speeds
    // up to 1 stay as they are and end in the first frame of coast.
    if (std::abs(velocity_) > 1)
        velocity_ = std::copysign(std::max(std::abs(velocity_), leastFling), velocity_);
    coasting_ = onEachFrame([this] { coast(); });
}

void ScrollView::coast() {
    // From a speed of 15, the factor 0.96 falls below 1 in the 67th frame; beyond an end, 0.7 does
    // so in the 8th.
    velocity_ *= isBeyondEnd() ? 0.7 : 0.96;
    holder_->y += velocity_;
    if (std::abs(velocity_) >= 1) return;
    stopEachFrame(coasting_);
    settle();
}

void ScrollView::halt() {
    stopEachFrame(coasting_);
    cancelTween(settling_);
}

// Back into the list, when it was pulled or thrown beyond an end.
void ScrollView::settle() {
    stopEachFrame(following_);
    // The thumb's place is clamped, so beyond an end it already stands where it will stay and
    // needs no listener during the spring back.
    placeThumb();
    if (!isBeyondEnd()) return;
    settling_ =
        tweenTo(holder_, {.time = 400, .ease = Ease::outExpo, .y = std::clamp(holder_->y, lowest_, 0.0)});
}

void ScrollView::setYpos(double y, double ms, Ease ease) {
    if (ended()) return;
    halt();
    double offset = std::clamp(-y, lowest_, 0.0);
    if (ms <= 0) {
        holder_->y = offset;
        return placeThumb();
    }
    followThumb();
    // The listener started above runs until settle stops it, which is why onEnd leads there.
    settling_ = tweenTo(holder_, {.time = ms, .ease = ease, .y = offset, .onEnd = [this] { settle(); }});
}

void ScrollView::dragThumb(const TouchEvent& event) {
    if (event.phase == TouchEvent::Phase::began) {
        halt();
        startOffset_ = std::clamp(holder_->y, lowest_, 0.0);
        setTouchFocus(thumb_);
    }
    // The free way of the thumb stands for the whole range: with an area of 400 and a thumb of
    // 160, 60 points down are 60 / 240 = 0.25, and a lowest_ of -620 gives an offset of -155.
    double share = (event.y - event.yStart) / (area_.height - thumb_->height());
    holder_->y = std::clamp(startOffset_ + share * lowest_, lowest_, 0.0);
    placeThumb();
}

void ScrollView::followThumb() {
    if (following_) return;
    following_ = onEachFrame([this] {
        placeThumb();
        // A finger that left the list sideways is lifted elsewhere.
        if (isTouched_ && !isTouchDown()) {
            isTouched_ = false;
            settle();
        }
    });
}

void ScrollView::placeThumb() {
    // A range of 0 must not reach the division below.
    if (!thumb_ || lowest_ >= 0) return;
    double way = std::clamp(holder_->y / lowest_, 0.0, 1.0) * (area_.height - thumb_->height());
    // The thumb's y is its centre, hence the half height.
    thumb_->y = area_.top + thumb_->height() / 2 + way;
}
