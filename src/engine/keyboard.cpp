/*
 * Routes typed text, keys and wheel turns to the one field in focus_, and answers where on the
 * screen that field writes. A change of focus doesn't tell the fields of it at once: it queues the
 * news, which is told at the next step, key or typed text. Each step also takes the focus from a
 * field that can no longer be seen.
 */
#include "engine/keyboard.h"

#include <SDL.h>

namespace {

bool canBeSeen(const DisplayObject& object) {
    for (const DisplayObject* each = &object; each; each = each->parent())
        if (!each->visible || each->alpha <= 0) return false;
    return true;
}

}  // namespace

bool TextInput::hasFocus() const { return Keyboard::focus_.get() == this; }

void TextInput::setFocus(bool on) {
    if (on == hasFocus() || ended()) return;
    Keyboard::setFocus(on ? std::static_pointer_cast<TextInput>(shared_from_this()) : nullptr);
}

void TextInput::dropAll() {
    if (hasFocus()) Keyboard::setFocus(nullptr);
    DisplayObject::dropAll();
}

void Keyboard::setFocus(const Ref<TextInput>& object) {
    // An input method must not carry an unfinished text from one field to the next.
    SDL_StopTextInput();
    // Must come before focus_ changes, so that the emptied text reaches the field that loses the
    // focus.
    compose("");
    if (focus_) news_.push_back({focus_, &TextInput::focusWent});
    focus_ = object;
    if (!object) return;
    news_.push_back({object, &TextInput::focusCame});
    SDL_StartTextInput();
}

void Keyboard::step() {
    tellNews();
    if (focus_ && !canBeSeen(*focus_)) setFocus(nullptr);
}

void Keyboard::tellNews() {
    // The queue is emptied before the calls, so a handler that moves the focus adds to a fresh
    // list and doesn't disturb this loop.
    for (const News& each : std::exchange(news_, {}))
        if (!each.object->ended()) ((*each.object).*each.event)();
}

void Keyboard::type(const std::string& text) {
    tellNews();  // a field hears that it began before it hears of its text
    compose("");
    if (Ref<TextInput> object = focus_) object->type(text);
}

void Keyboard::compose(const std::string& text) {
    // Passes on an empty text only when an unfinished one went before: after "ab" one "" reaches
    // the field, a second doesn't.
    if (!std::exchange(isComposing_, !text.empty()) && text.empty()) return;
    if (Ref<TextInput> object = focus_) object->compose(text);
}

bool Keyboard::key(const TypedKey& key, bool released) {
    tellNews();
    Ref<TextInput> object = focus_;
    // Unfinished text has its keys from the input method.
    if (object && !released && !isComposing_) object->press(key);
    return bool(object);
}

void Keyboard::turnWheel(double turns) {
    if (Ref<TextInput> object = focus_) object->turnWheel(turns);
}

Box Keyboard::line() {
    if (!focus_) return {};
    Box box = focus_->line();
    Point from = focus_->toScreen({box.left, box.top}), to = focus_->toScreen({box.right, box.bottom});
    return {from.x, from.y, to.x, to.y};
}

void Keyboard::reset() {
    focus_ = nullptr;
    news_.clear();
    isComposing_ = false;
}
