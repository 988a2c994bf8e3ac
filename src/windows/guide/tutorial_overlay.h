// TutorialOverlay: darkens the screen and leaves a hole over what the player shall look at. Touches in the
// hole reach the control beneath; all others are swallowed.
#pragma once

#include "engine/display.h"
#include "engine/tween.h"

#include <functional>
#include <optional>

class TutorialOverlay {
public:
    explicit TutorialOverlay(Ref<Group> group) : group_(std::move(group)) {}

    struct Hole {
        double x, y, scaleX = 1, scaleY = 1;  // a circle of 100 points at scale 1
    };
    // Without a hole any tap closes it. Nothing while it is shown already. `onShown` gets the group, to put
    // words there; `onEnd` comes once, when it is gone.
    void set(std::optional<Hole> hole, double alpha, std::function<void(const Ref<Group>&)> onShown,
             std::function<void()> onEnd);
    void remove(double ms = 100);
    bool isShown() const { return isShown_; }

private:
    const Ref<Group> group_;
    std::function<void()> onEnd_;
    TweenId opening_ = 0;
    bool isShown_ = false;
};
