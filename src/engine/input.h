// Input: turns what the window tells of mouse and keyboard into touches, keys and typed text, in the order in
// which it came. Tests do the same by hand. Only Engine includes this.
#pragma once

#include "engine/text_input.h"
#include "engine/touch.h"
#include "engine/window.h"

#include <string>

union SDL_Event;

class Input {
public:
    explicit Input(const Window& window) : window_(window) {}

    void read(const SDL_Event& event);

    // One move a frame, with the last position: it waits for `endFrame` or the end of the touch.
    void touch(TouchEvent::Phase phase, Point onScreen);
    void release() { touch(TouchEvent::Phase::ended, finger_); }
    // The system has taken the finger away.
    void cancelTouch();
    // A key that is held down repeats, for typing only.
    void key(const TypedKey& key, bool released, bool isRepeated = false);
    void type(const std::string& text);
    void endFrame();

private:
    void readMouse(const SDL_Event& event);
    void sendMove();
    void placeInputMethod();

    const Window& window_;
    Point finger_;
    bool hasMoved_ = false;
    Box typedLine_;  // where the input method shows its choice
};
