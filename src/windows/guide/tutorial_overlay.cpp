/*
 * Darkens the screen, with or without a hole, and calls back once when it has opened and once when
 * it has gone. `isShown_` guards both ways: set() does nothing while an overlay stands, remove()
 * nothing without one.
 */
#include "windows/guide/tutorial_overlay.h"

#include "shell/shields.h"

void TutorialOverlay::set(std::optional<Hole> hole, double alpha,
                          std::function<void(const Ref<Group>&)> onShown, std::function<void()> onEnd) {
    if (std::exchange(isShown_, true)) return;
    onEnd_ = std::move(onEnd);
    auto dim = Group::make(group_);
    auto dark = Rectangle::make(dim, -50, -50, screenWidth + 100, screenHeight + 100, {0, 0, 0, 200});
    dark->alpha = 0.1;
    touchOff(dark);
    if (hole) {
        dim->setMask("image/mask/mask_c.png", hole->scaleX, hole->scaleY);
        if (dim->mask) {
            dim->mask->x = hole->x;
            dim->mask->y = hole->y;
        }
    } else {
        // Only an overlay without a hole ends by a tap on the dark; one with a hole waits for
        // remove(). The handler holds `this`, so the overlay object must outlive the layer.
        dark->onTap = [this](TouchEvent&) {
            remove();
            return true;
        };
    }
    opening_ =
        tweenTo(dark, {.time = 100, .alpha = alpha, .onEnd = [group = group_, onShown = std::move(onShown)] {
                           if (onShown) onShown(group);
                       }});
}

void TutorialOverlay::remove(double ms) {
    if (!std::exchange(isShown_, false)) return;
    cancelTween(opening_);  // else its words would come and stay
    // Taken out at once: a new overlay may come while this one fades.
    auto finish = [waiting = std::make_shared<std::function<void()>>(std::exchange(onEnd_, nullptr))] {
        if (auto onEnd = std::exchange(*waiting, nullptr)) onEnd();
    };
    if (ms <= 0) {
        group_->clear();
        return finish();
    }
    auto parts = group_->children();
    for (const auto& part : parts)
        tweenTo(part, {.time = ms, .alpha = 0, .onEnd = [part, finish] {
                           part->remove();
                           finish();
                       }});
}
