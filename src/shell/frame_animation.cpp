/*
 * Builds a flip-book from picture files, turns its pages and lets a finger drag it. Playing goes
 * through start, which settles the range, and playAtFrame, which registers the listener; from then
 * on step runs on each frame and hands over to endPass after the last picture. Every change of
 * picture goes through show, which keeps current_ in line with what is visible.
 */
#include "shell/frame_animation.h"

#include "shell/images.h"

Ref<FrameAnimation> newAnim(const Ref<Group>& parent, const std::vector<std::string>& files) {
    auto animation = std::make_shared<FrameAnimation>();
    parent->insert(animation);
    for (const std::string& file : files) {
        auto picture = Image::make(animation, file);
        if (!picture)
            picture = animation->pictures_.empty() ? setImage(animation, file) : animation->pictures_.back();
        picture->visible = false;
        animation->pictures_.push_back(picture);
    }
    animation->range_ = {1, animation->totalFrames()};
    animation->show(1);
    return animation;
}

// The listener holds a plain `this`, so it is stopped before the contents go.
void FrameAnimation::dropAll() {
    stop();
    Group::dropAll();
}

void FrameAnimation::show(int frame) {
    if (!hasFrame(frame)) return;
    // Hide first, then show: where a file was missing, neighbouring frames share one picture
    // object, and the other order would leave it hidden.
    pictures_[std::size_t(current_ - 1)]->visible = false;
    current_ = frame;
    pictures_[std::size_t(current_ - 1)]->visible = true;
}

void FrameAnimation::stopAtFrame(int shown) {
    stop();
    show(shown);
}

void FrameAnimation::turn(int direction) {
    // Turning by hand gives up a range set earlier, so the next play without one runs through all
    // pictures.
    isRangeGiven_ = false;
    int next = current_ + direction;
    stopAtFrame(next < 1 ? totalFrames() : next > totalFrames() ? 1 : next);
}

void FrameAnimation::playAtFrame(int first) {
    stopAtFrame(first);
    direction_ = 1;
    passes_ = 0;
    listener_ = onEachFrame([this] { step(); });
}

void FrameAnimation::start(int direction, const std::optional<Range>& range) {
    // A new range starts from the full one, so a bad bound falls back by itself: 2 to 9 in a book
    // of 5 plays 2 to 5.
    if (range || !isRangeGiven_) range_ = direction > 0 ? Range{1, totalFrames()} : Range{totalFrames(), 1};
    if (range) {
        if (hasFrame(range->startFrame)) range_.startFrame = range->startFrame;
        if (hasFrame(range->endFrame)) range_.endFrame = range->endFrame;
        range_.loop = std::max(range->loop, 0);
        range_.remove = range->remove;
        isRangeGiven_ = true;
    }
    playAtFrame(range_.startFrame);
    // Must follow playAtFrame, which sets the direction to 1.
    direction_ = direction;
}

void FrameAnimation::step() {
    int next = current_ + direction_;
    // The end counts once its picture has had its frame. A range may run across the edge of the
    // book: 4 to 2 forward in a book of 5 shows 4, 5, 1, 2.
    if (next == range_.endFrame + direction_) return endPass();
    show(next < 1 ? totalFrames() : next > totalFrames() ? 1 : next);
}

void FrameAnimation::endPass() {
    // With loop 2 the first end makes passes_ 1 and starts over, the second makes it 2 and stops
    // on the end picture.
    if (range_.loop == 0 || ++passes_ < range_.loop) return show(range_.startFrame);
    stop();
    if (range_.remove) remove();
}

void FrameAnimation::setLabels(const std::map<std::string, int>& labels) {
    // Adds to the labels already there; a frame keeps one name, the last one written.
    for (const auto& [label, labelled] : labels)
        labels_[labelled] = label;
}

int FrameAnimation::frameOf(const std::string& label) const {
    for (const auto& [labelled, name] : labels_)
        if (name == label) return labelled;
    return 0;
}

void FrameAnimation::setDrag(std::optional<Drag> drag) {
    onTouch = nullptr;
    if (!drag) return;
    onTouch = [this, drag = *drag](TouchEvent& event) {
        follow(drag, event);
        return true;
    };
}

void FrameAnimation::follow(const Drag& drag, const TouchEvent& event) {
    auto tell = [&](const auto& listener) {
        if (listener) listener(event);
    };
    if (event.phase == TouchEvent::Phase::began) {
        setTouchFocus(shared_from_this());
        dragStart_ = {x, y};
        return tell(drag.onPress);
    }
    if (event.isOver()) return tell(drag.onRelease);
    double right = event.x - event.xStart, down = event.y - event.yStart;
    // A finger that moves 10 right and 4 down moves the object 4 right and 10 up.
    if (drag.transpose) std::tie(right, down) = std::pair(down, -right);
    if (!drag.limitX) x = dragStart_.x + right;
    if (!drag.limitY) y = dragStart_.y + down;
    if (drag.bounds && !drag.transpose) {
        // The bounds also hold for a coordinate that limitX or limitY keeps.
        x = std::clamp(x, drag.bounds->left, drag.bounds->right);
        y = std::clamp(y, drag.bounds->top, drag.bounds->bottom);
    }
    tell(drag.onDrag);
}
