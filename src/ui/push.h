// Push: the one press behaviour of everything that can be tapped: a click, a short squash, then the action. A
// drag cancels it, holding for 800 ms can open something else, and only one press runs at a time in the game.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

#include <functional>

// What an action hears: the touch that ended the press. Its target is the object.
using PressEvent = TouchEvent;
using PressAction = std::function<void(PressEvent&)>;

struct PressState {
    PressAction pushFunc, longPress;
    bool touchFlag = true;    // false: swallows touches and does nothing
    Ref<DisplayObject> face;  // the picture that springs in place of an invisible touch area
    bool isFocus = false;
    int touch = 0;  // that began the press
    bool isCooling = false;
    std::optional<Point> restScale;
    TimerId longPressTimer = 0;

    void timerCancel() { cancel(longPressTimer); }
};

void Push(const Ref<DisplayObject>& object, PressAction onPush, PressAction onLongPress = {});
// The same for a picture that is small, or that stands for more than itself: whoever taps anywhere in `area`,
// a box in the coordinates of its group, presses it.
void pushAround(const Ref<DisplayObject>& face, const Box& area, PressAction onPush);
// The object's press state, made when missing.
PressState& press(const Ref<DisplayObject>& object);

// A scrolling list ends the long press of the entry under the finger.
void cancelLongPress();
// For the next run of the game: nothing is pressed.
void resetPress();
