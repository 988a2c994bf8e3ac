/*
 * Slides pictures along under a mask, one step at a time. The clock, the arrows and the swipes all
 * end in slide, the latter two by way of slideByHand, which also restarts the clock. At rest the
 * picture numbered shown_ stands at x 0 and the others at least one width away.
 */
#include "shop/gacha/poster_strip.h"

#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/push.h"

Ref<PosterStrip> PosterStrip::make(const Ref<Group>& parent, const std::vector<std::string>& files, double x,
                                   double y, double width, double height) {
    auto strip = std::make_shared<PosterStrip>();
    strip->x = x;
    strip->y = y;
    strip->width_ = width;
    strip->height_ = height;
    parent->insert(strip);
    auto frame = Group::make(strip);
    frame->setMask("image/mask/mask_100.png", (width - 12) / 100, height / 100);
    for (const std::string& file : files) {
        auto poster = setImage(frame, file, double(strip->posters_.size()) * width);
        poster->xScale = poster->yScale = height / poster->height();
        strip->posters_.push_back(poster);
    }
    // Comes after the pictures and before the arrows, so that the touch area lies over the former
    // and under the latter.
    strip->listenForSwipes();
    if (files.size() < 2) return strip;
    strip->addArrows();
    strip->startPeriod();
    return strip;
}

void PosterStrip::addArrows() {
    auto self = std::static_pointer_cast<Group>(shared_from_this());
    for (int side : {-1, 1}) {
        double edge = side * (width_ / 2 - 6);
        auto arrow = setImage(self, "image/ui/button/b_arrow.png", edge, 0, 0.6);
        arrow->rotation = side > 0 ? 180 : 0;
        repeatMotion(arrow, 1200, {.ease = Ease::thereAndBack, .x = edge + 5 * side});
        Push(arrow, [this, side](PressEvent&) { slideByHand(side); });
    }
}

void PosterStrip::listenForSwipes() {
    constexpr double least = 30;
    auto area = Rectangle::make(std::static_pointer_cast<Group>(shared_from_this()), -width_ / 2,
                                -height_ / 2, width_, height_, {0, 0, 0, 1});
    area->onTap = [](TouchEvent&) { return true; };
    area->onTouch = [this](TouchEvent& event) {
        double moved = event.x - event.xStart;
        // From x 200 to 150 makes -50, a swipe to the left, which brings the next picture.
        // Straying 30 points up or down spoils it.
        bool isSwipe = std::abs(moved) >= least && std::abs(event.y - event.yStart) < least;
        if (event.phase == TouchEvent::Phase::ended && isSwipe) slideByHand(moved < 0 ? 1 : -1);
        return true;
    };
}

void PosterStrip::startPeriod() {
    cancel(period_);
    period_ = every(5000, shared_from_this(), [this] { slide(1); });
}

void PosterStrip::slideByHand(int direction) {
    // With fewer than two pictures there is nowhere to go, and the clock must not start either.
    if (posters_.size() < 2) return;
    startPeriod();
    slide(direction);
}

void PosterStrip::slide(int direction) {
    if (std::exchange(isSliding_, true)) return;
    // Adding count keeps a step back from falling below 0: of three pictures, 0 + 3 - 1 gives 2.
    std::size_t count = posters_.size(), next = (shown_ + count + std::size_t(direction)) % count;
    // The next picture waits one width away on the side it comes from, then both move by a width:
    // for direction 1, from width to 0 and from 0 to -width.
    posters_[next]->x = direction * width_;
    for (std::size_t each : {shown_, next})
        tweenTo(posters_[each], {.time = 600,
                                 .ease = Ease::inOutQuad,
                                 .x = posters_[each]->x - direction * width_,
                                 .onEnd = [this] { isSliding_ = false; }});
    shown_ = next;
}
