/*
 * Shows one picture at a time through a masked window and slides the next one in from the side.
 * The pictures must be added before start and addArrows, since both do nothing with fewer than
 * two. The timer, swipes and arrows all go through turn, which calls slide and starts the waiting
 * time anew. slide moves only the leaving and the coming picture, and isSliding_ keeps out a
 * second move until the first has ended.
 */
#include "ui/picture_strip.h"

#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/push.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double slideTime = 600;
constexpr double leastSwipe = 30;  // sideways, and less than that up or down

}  // namespace

Ref<PictureStrip> PictureStrip::make(const Ref<Group>& parent, double width, double height, double stay) {
    auto strip = std::make_shared<PictureStrip>();
    parent->insert(strip);
    strip->width_ = width;
    strip->stay_ = stay;
    strip->window_ = Group::make(strip);
    strip->window_->setMask("image/mask/mask_100.png", width / 100, height / 100);
    return strip;
}

void PictureStrip::dropAll() {
    onSlide = nullptr;  // whatever it holds goes with the strip
    Group::dropAll();
}

void PictureStrip::add(const Ref<Image>& picture) {
    window_->insert(picture);
    width_ = std::max(width_, picture->shownWidth());  // none peeps in beside another
    picture->x = double(count()) * width_;
    pictures_.push_back(picture);
}

void PictureStrip::start() {
    if (count() < 2) return;
    onTouch = [this](TouchEvent& event) {
        swipe(event);
        return true;
    };
    waitForNext();
}

void PictureStrip::addArrows(double fromMiddle, double scale, double sway) {
    if (count() < 2) return;
    for (int side : {-1, 1}) {
        auto arrow = setImage(self(), "image/ui/button/b_arrow.png", side * fromMiddle, 0, scale);
        arrow->rotation = side > 0 ? 180 : 0;
        if (sway > 0) repeatMotion(arrow, 1200, {.ease = Ease::thereAndBack, .x = arrow->x + side * sway});
        // Too slim for a finger, which would open the picture beside it.
        constexpr double outwards = 10, inwards = 16, half = 24;
        // The area reaches 10 points outwards and 16 inwards: an arrow at 100 is pressed from 84
        // to 110, one at -100 from -110 to -84.
        double left = arrow->x - (side > 0 ? inwards : outwards);
        pushAround(arrow, {left, -half, left + inwards + outwards, half},
                   [this, side](PressEvent&) { turn(side); });
    }
}

void PictureStrip::swipe(const TouchEvent& event) {
    if (event.phase == TouchEvent::Phase::began) setTouchFocus(self());
    // Negative when the finger moves left, which brings the next picture.
    double way = event.x - event.xStart;
    bool isLevel = std::abs(event.y - event.yStart) < leastSwipe;
    if (event.phase == TouchEvent::Phase::ended && isLevel && std::abs(way) >= leastSwipe)
        turn(way < 0 ? 1 : -1);
}

// Then the picture has its full time.
void PictureStrip::turn(int direction) {
    slide(direction);
    waitForNext();
}

void PictureStrip::waitForNext() {
    cancel(waiting_);
    waiting_ = after(stay_, self(), [this] { turn(1); });
}

void PictureStrip::slide(int direction) {
    if (isSliding_ || count() < 2) return;
    auto leaving = pictures_[shown_];
    // Adding count() keeps a step back in range: with 3 pictures, -1 from 0 gives (0 + 3 - 1) % 3
    // = 2.
    shown_ = (shown_ + count() + std::size_t(direction)) % count();
    auto coming = pictures_[shown_];
    // Set anew for each slide: with two pictures, the same one comes now from the right, now from
    // the left.
    coming->x = direction * width_;
    isSliding_ = true;
    tweenTo(leaving, {.time = slideTime, .ease = Ease::inOutQuad, .x = -direction * width_});
    tweenTo(coming,
            {.time = slideTime, .ease = Ease::inOutQuad, .x = 0, .onEnd = [this] { isSliding_ = false; }});
    if (onSlide) onSlide();
}
