// PictureStrip: several pictures, of which one shows. It gives way to the next by itself, at a swipe, and at
// the arrows.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

#include <functional>
#include <vector>

class PictureStrip final : public Group {
public:
    // `width`, `height`: of what shows; `stay`: ms.
    static Ref<PictureStrip> make(const Ref<Group>& parent, double width, double height, double stay);

    void add(const Ref<Image>& picture);
    // From now on it moves, when there is more than one.
    void start();
    // With `sway` the arrows drift that far, and again.
    void addArrows(double fromMiddle, double scale, double sway = 0);
    // -1 to the one before, 1 to the next; nothing while they move.
    void slide(int direction);

    std::size_t count() const { return pictures_.size(); }
    std::size_t shown() const { return shown_; }
    std::function<void()> onSlide;

protected:
    void dropAll() override;

private:
    Ref<Group> self() { return std::static_pointer_cast<Group>(shared_from_this()); }
    void turn(int direction);
    void waitForNext();
    void swipe(const TouchEvent& event);

    double width_ = 0, stay_ = 0;
    Ref<Group> window_;
    std::vector<Ref<Image>> pictures_;
    std::size_t shown_ = 0;
    bool isSliding_ = false;
    TimerId waiting_ = 0;
};
