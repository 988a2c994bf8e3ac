#include "engine/textfield.h"

#include "engine/clock.h"
#include "engine/font.h"
#include "engine/keyboard.h"
#include "engine/painter.h"
#include "engine/system.h"

#include <SDL.h>

namespace {

constexpr double margin = 4;

// Whether a byte of UTF-8 text belongs to the sign before it.
bool continues(const std::string& text, std::size_t place) {
    return place < text.size() && (std::uint8_t(text[place]) & 0xc0) == 0x80;
}

std::size_t before(const std::string& text, std::size_t place) {
    if (place) place--;
    while (place && continues(text, place))
        place--;
    return place;
}

std::size_t behind(const std::string& text, std::size_t place) {
    if (place < text.size()) place++;
    while (continues(text, place))
        place++;
    return place;
}

bool canBeSeen(const DisplayObject& object) {
    for (const DisplayObject* each = &object; each; each = each->parent())
        if (!each->visible || each->alpha <= 0) return false;
    return true;
}

}  // namespace

Ref<TextField> TextField::make(const Ref<Group>& parent, double x, double y, double width, double height,
                               Style style, std::function<void(Event)> onEvent) {
    auto field = std::make_shared<TextField>();
    field->size_ = {width, height};
    field->style_ = std::move(style);
    field->onEvent_ = std::move(onEvent);
    field->onTouch = [](TouchEvent& event) {
        auto touched = std::static_pointer_cast<TextField>(event.target);
        if (event.phase == TouchEvent::Phase::began)
            touched->putCaret(touched->fromScreen({event.x, event.y}).x);
        return true;
    };
    field->onTap = [](TouchEvent&) { return true; };
    field->settle(parent, x, y);
    return field;
}

TextField::~TextField() = default;

void TextField::setText(std::string text) {
    bool wasAtEnd = Keyboard::caret_ >= text_.size();
    text_ = std::move(text);
    if (!hasFocus()) return;
    std::size_t& caret = Keyboard::caret_;
    caret = wasAtEnd ? text_.size() : std::min(caret, text_.size());
    while (continues(text_, caret))
        caret--;
}

bool TextField::hasFocus() const { return Keyboard::focus_.get() == this; }

void TextField::setFocus(bool on) {
    if (on == hasFocus() || ended()) return;
    Keyboard::setFocus(on ? std::static_pointer_cast<TextField>(shared_from_this()) : nullptr);
}

void TextField::dropAll() {
    if (hasFocus()) Keyboard::setFocus(nullptr);
    onEvent_ = nullptr;
    DisplayObject::dropAll();
}

std::string TextField::shown(const std::string& part) const {
    if (!style_.hidden) return part;
    std::string dots;
    for (std::size_t i = 0; i < part.size(); i = behind(part, i))
        dots += "●";
    return dots;
}

double TextField::widthOf(const std::string& part) const {
    double width = 0;
    for (char32_t sign : font::signsOf(shown(part)))
        width += font::advance(sign) * style_.fontSize;
    return width;
}

std::string TextField::textBeforeCaret() const {
    return hasFocus() ? text_.substr(0, Keyboard::caret_) + Keyboard::composing_ : "";
}

double TextField::lineStart() const {
    double room = size_.x - 2 * margin;
    double hidden = std::max(0.0, widthOf(textBeforeCaret()) - room);  // the caret stays in sight
    return margin - size_.x / 2 - hidden;
}

void TextField::putCaret(double x) {
    double start = lineStart();
    std::size_t caret = 0;
    for (std::size_t next = 0; caret < text_.size(); caret = next) {
        next = behind(text_, caret);
        double middle = (widthOf(text_.substr(0, caret)) + widthOf(text_.substr(0, next))) / 2;
        if (x < start + middle) break;
    }
    setFocus(true);
    Keyboard::caret_ = caret;
}

void TextField::paint(Painter& painter) { painter.drawCut(*line(), box()); }

// Everything in the field, made anew for each frame.
Ref<Group> TextField::line() const {
    auto content = std::make_shared<Group>();
    double start = lineStart(), height = style_.fontSize * 1.2;
    if (!hasFocus()) {
        auto text = text_.empty() ? Text::make(content, style_.hint, 0, 0, style_.fontSize, {150, 150, 150})
                                  : Text::make(content, shown(text_), 0, 0, style_.fontSize, style_.color);
        placeLeft(text, start);
        return content;
    }
    std::string typed = textBeforeCaret();
    auto text = Text::make(content, shown(typed + text_.substr(Keyboard::caret_)), 0, 0, style_.fontSize,
                           style_.color);
    placeLeft(text, start);
    double caret = start + widthOf(typed), unfinished = widthOf(Keyboard::composing_);
    Rectangle::make(content, caret - unfinished, height / 2, unfinished, 1, style_.color);
    if (std::fmod(gameTime(), 1000) < 500)
        Rectangle::make(content, caret, -height / 2, 1, height, style_.color);
    return content;
}

void Keyboard::setFocus(const Ref<TextField>& field) {
    // An input method must not carry an unfinished text from one field to the next.
    SDL_StopTextInput();
    composing_.clear();
    if (focus_) news_.push_back({focus_, TextField::Event::ended});
    focus_ = field;
    if (!field) return;
    news_.push_back({field, TextField::Event::began});
    caret_ = field->text_.size();
    SDL_StartTextInput();
}

void Keyboard::step() {
    tellNews();
    if (focus_ && !canBeSeen(*focus_)) setFocus(nullptr);
}

void Keyboard::tellNews() {
    for (const News& each : std::exchange(news_, {}))
        tell(each.field, each.event);
}

void Keyboard::tell(const Ref<TextField>& field, TextField::Event event) {
    if (auto listener = field->ended() ? nullptr : field->onEvent_) listener(event);
}

void Keyboard::insert(const std::string& text) {
    Ref<TextField> field = focus_;
    std::string allowed;
    std::copy_if(text.begin(), text.end(), std::back_inserter(allowed), [&](char sign) {
        return std::uint8_t(sign) >= ' ' && (!field->style_.numeric || (sign >= '0' && sign <= '9'));
    });
    if (allowed.empty()) return;
    field->text_.insert(caret_, allowed);
    caret_ += allowed.size();
    tell(field, TextField::Event::editing);
}

void Keyboard::erase(std::size_t from, std::size_t to) {
    if (from == to) return;
    Ref<TextField> field = focus_;
    field->text_.erase(from, to - from);
    caret_ = from;
    tell(field, TextField::Event::editing);
}

void Keyboard::type(const std::string& text) {
    tellNews();  // a field hears that it began before it hears of its text
    composing_.clear();
    if (focus_) insert(text);
}

void Keyboard::compose(const std::string& text) { composing_ = text; }

bool Keyboard::key(const std::string& name, bool released, bool withControl) {
    tellNews();
    if (!focus_) return false;
    if (released || !composing_.empty()) return true;  // unfinished text has its keys from the input method
    const std::string& text = focus_->text_;
    if (name == "backspace") erase(before(text, caret_), caret_);
    if (name == "delete") erase(caret_, behind(text, caret_));
    if (name == "left") caret_ = before(text, caret_);
    if (name == "right") caret_ = behind(text, caret_);
    if (name == "home") caret_ = 0;
    if (name == "end") caret_ = text.size();
    if (name == "v" && withControl) insert(pasteboard());
    if (name == "return") tell(Ref<TextField>(focus_), TextField::Event::submitted);
    if (name == "back") setFocus(nullptr);
    return true;
}

Box Keyboard::line() {
    if (!focus_) return {};
    Box box = focus_->box();
    Point from = focus_->toScreen({box.left, box.top}), to = focus_->toScreen({box.right, box.bottom});
    return {from.x, from.y, to.x, to.y};
}

void Keyboard::reset() {
    focus_ = nullptr;
    news_.clear();
    composing_.clear();
}
