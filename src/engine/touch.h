// Touch: one finger, two streams. Listeners are set on display objects (`onTouch`, `onTap`); each phase goes
// to the topmost listening object under the finger, then to those below, until one answers true.
#pragma once

#include <functional>
#include <memory>

class DisplayObject;

struct TouchEvent {
    enum class Phase { began, moved, ended, cancelled };

    Phase phase = Phase::began;
    double x = 0, y = 0;            // on the logical screen
    double xStart = 0, yStart = 0;  // where this touch began
    std::shared_ptr<DisplayObject> target = {};

    bool isOver() const { return phase == Phase::ended || phase == Phase::cancelled; }
};

// True swallows the event: what lies below does not hear of it.
using TouchListener = std::function<bool(TouchEvent&)>;

// From now on the present touch is heard by this object alone, wherever the finger is, until the touch ends,
// the object goes, or anybody drops the focus.
void setTouchFocus(const std::shared_ptr<DisplayObject>& object);
void dropTouchFocus();
bool isTouchDown();
// Counts the touches of the run; 0 while no finger is down.
int presentTouch();

// Hears the touches that no display object swallowed.
void onStageTouch(TouchListener listener);
