#include "shell/shields.h"

#include "engine/clock.h"

namespace {

// Shows nothing, but takes touches: on the stage, above all layers.
Ref<Rectangle> shield() {
    auto area = Rectangle::make(stage(), 0, 0, screenWidth, screenHeight, {0, 0, 0, 1});
    touchOff(area);
    return area;
}

}  // namespace

void touchOff(const Ref<DisplayObject>& object) {
    object->onTouch = object->onTap = [](TouchEvent&) { return true; };
}

Ref<Rectangle> addVeil(const Ref<Group>& layer, double darkness) {
    auto veil = Rectangle::make(layer, -screenWidth / 4, -screenHeight / 4, 1.5 * screenWidth,
                                1.5 * screenHeight, {0, 0, 0, darkness});
    touchOff(veil);
    return veil;
}

void frontRect(std::function<void()> onTap) {
    auto area = shield();
    area->onTap = [onTap = std::move(onTap)](TouchEvent& event) {
        auto next = onTap;
        event.target->remove();
        if (next) next();
        return true;
    };
}

void setTouchOffRect() {
    auto area = shield();
    after(150, area, [area] { area->remove(); });
}
