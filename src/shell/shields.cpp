/*
 * Blocks input with screen rectangles. Each begins as addVeil's rectangle, whose two handlers
 * touchOff sets to swallow events; frontRect then replaces only the tap handler, so plain touches
 * stay swallowed.
 */
#include "shell/shields.h"

#include "engine/clock.h"

void touchOff(const Ref<DisplayObject>& object) {
    object->onTouch = object->onTap = [](TouchEvent&) { return true; };
}

Ref<Rectangle> addVeil(const Ref<Group>& layer, double darkness) {
    // Begins a quarter screen outside and is 1.5 screens long, so a quarter overhangs on each
    // side.
    auto veil = Rectangle::make(layer, -screenWidth / 4, -screenHeight / 4, 1.5 * screenWidth,
                                1.5 * screenHeight, {0, 0, 0, darkness});
    touchOff(veil);
    return veil;
}

void addPageGround(const Ref<Group>& layer) {
    addVeil(layer);
    addVeil(layer)->fill = {46, 21, 9, 215};  // warm, as wood in the dark
}

Ref<Rectangle> addShield(const Ref<Group>& layer) { return addVeil(layer, 1); }

void frontRect(const Ref<Group>& layer, std::function<void()> onTap, double darkness) {
    addVeil(layer, darkness)->onTap = [onTap = std::move(onTap)](TouchEvent& event) {
        // Copied first, since the handler holding onTap belongs to the veil being removed.
        auto next = onTap;
        event.target->remove();
        if (next) next();
        return true;
    };
}

void setTouchOffRect() {
    auto area = addShield(stage());
    after(150, area, [area] { area->remove(); });
}
