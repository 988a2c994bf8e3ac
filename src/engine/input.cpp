/*
 * Sorts SDL's events into touches for touching, keys and text for Keyboard, and keys that nobody
 * typed for the game. Moves are held back in finger_ and hasMoved_ until another phase or
 * endFrame() sends the last one, so endFrame() has to follow the events of each frame. Open alerts
 * keep keys, text and the wheel away from what lies beneath.
 */
#include "engine/input.h"

#include "engine/events.h"
#include "engine/keyboard.h"
#include "engine/system.h"
#include "engine/touching.h"

#include <SDL.h>

namespace {

using Phase = TouchEvent::Phase;

std::string keyName(SDL_Keycode key) {
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) return "back";
    // Both enter keys share one name, as SDL's "Return" becomes "return" below.
    if (key == SDLK_KP_ENTER) return "return";
    std::string name = SDL_GetKeyName(key);
    for (char& sign : name)
        sign = char(std::tolower(std::uint8_t(sign)));
    return name;
}

}  // namespace

void Input::read(const SDL_Event& event) {
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
        case SDL_MOUSEMOTION:
            readMouse(event);
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            key({keyName(event.key.keysym.sym), bool(event.key.keysym.mod & KMOD_CTRL),
                 bool(event.key.keysym.mod & KMOD_SHIFT)},
                event.type == SDL_KEYUP, event.key.repeat);
            break;
        case SDL_MOUSEWHEEL:
            if (openAlerts() == 0) Keyboard::turnWheel(-event.wheel.preciseY);
            break;
        case SDL_TEXTINPUT:
            type(event.text.text);
            break;
        case SDL_TEXTEDITING:
            Keyboard::compose(event.edit.text);
            break;
        case SDL_TEXTEDITING_EXT:
            Keyboard::compose(event.editExt.text);
            // SDL leaves this text to the receiver to free, unlike that of the shorter event
            // above.
            SDL_free(event.editExt.text);
            break;
        default:
            break;
    }
}

void Input::readMouse(const SDL_Event& event) {
    if (event.type == SDL_MOUSEMOTION) {
        // Without the left button a motion is no touch.
        if (event.motion.state & SDL_BUTTON_LMASK)
            touch(Phase::moved, window_.toScreen(event.motion.x, event.motion.y));
    } else if (event.button.button == SDL_BUTTON_LEFT) {
        touch(event.type == SDL_MOUSEBUTTONDOWN ? Phase::began : Phase::ended,
              window_.toScreen(event.button.x, event.button.y));
    }
}

void Input::touch(Phase phase, Point onScreen) {
    // Before finger_ is overwritten: moves to 10, 20 and 30 and an end at 31 arrive as moved 30,
    // ended 31.
    if (phase != Phase::moved) sendMove();
    finger_ = onScreen;
    hasMoved_ = phase == Phase::moved;
    if (!hasMoved_) touching::handle(phase, finger_);
}

void Input::sendMove() {
    if (std::exchange(hasMoved_, false)) touching::handle(Phase::moved, finger_);
}

void Input::cancelTouch() {
    // A waiting move is dropped, not sent: the touch no longer counts.
    hasMoved_ = false;
    if (isTouchDown()) touching::handle(Phase::cancelled, finger_);
}

// Dialogs take all keys, as they take all touches.
void Input::key(const TypedKey& key, bool released, bool isRepeated) {
    if (openAlerts() > 0) return;
    // Keyboard comes first, and the game gets only what it didn't take.
    bool isTyped = Keyboard::key(key, released);
    if (!isTyped && !isRepeated) events::sendKey({key.name, released});
}

void Input::type(const std::string& text) {
    if (openAlerts() == 0) Keyboard::type(text);
}

void Input::endFrame() {
    sendMove();
    placeInputMethod();
}

void Input::placeInputMethod() {
    Box line = Keyboard::line();
    // Called every frame, but SDL hears only of a changed line.
    if (line == std::exchange(typedLine_, line)) return;
    Point from = window_.fromScreen({line.left, line.top}),
          to = window_.fromScreen({line.right, line.bottom});
    SDL_Rect place = {int(from.x), int(from.y), int(to.x - from.x), int(to.y - from.y)};
    SDL_SetTextInputRect(&place);
}
