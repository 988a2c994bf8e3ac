#include "engine/textfield.h"

#include "engine/clock.h"
#include "engine/keyboard.h"
#include "engine/painter.h"
#include "engine/system.h"

#include <SDL.h>

namespace {

bool continues(const std::string& text, std::size_t place) {
    return place < text.size() && (std::uint8_t(text[place]) & 0xc0) == 0x80;
}

std::string dots(const std::string& text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); i++)
        if (!continues(text, i)) out += "●";
    return out;
}

}  // namespace

Ref<TextField> TextField::make(const Ref<Group>& parent, double x, double y, double width, double height,
                               Style style, std::function<void(Event)> onEvent) {
    auto field = std::make_shared<TextField>();
    field->x = x;
    field->y = y;
    field->size_ = {width, height};
    field->style_ = std::move(style);
    field->onEvent_ = std::move(onEvent);
    field->onTouch = [self = std::weak_ptr(field)](TouchEvent& event) {
        if (auto touched = self.lock(); touched && event.phase == TouchEvent::Phase::began)
            touched->setFocus(true);
        return true;
    };
    field->onTap = [](TouchEvent&) { return true; };
    parent->insert(field);
    return field;
}

TextField::~TextField() = default;

void TextField::setText(std::string text) {
    text_ = std::move(text);
    if (hasFocus()) Keyboard::caret_ = text_.size();
}

bool TextField::hasFocus() const { return Keyboard::focus_.get() == this; }

void TextField::setFocus(bool on) {
    if (on == hasFocus() || ended()) return;
    if (Keyboard::focus_) Keyboard::left_.push_back(std::exchange(Keyboard::focus_, nullptr));
    Keyboard::composing_.clear();
    if (!on) {
        SDL_StopTextInput();
        return;
    }
    auto self = std::static_pointer_cast<TextField>(shared_from_this());
    Keyboard::focus_ = self;
    Keyboard::caret_ = text_.size();
    Point corner = toScreen({-size_.x / 2, -size_.y / 2});
    SDL_Rect place = {int(corner.x), int(corner.y), int(size_.x), int(size_.y)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
    Keyboard::tell(self, Event::began);
}

void TextField::dropAll() {
    if (hasFocus()) {
        Keyboard::focus_ = nullptr;
        SDL_StopTextInput();
    }
    onEvent_ = nullptr;
    DisplayObject::dropAll();
}

void TextField::paint(Painter& painter) {
    painter.postpone([this, &painter] {
        auto content = std::make_shared<Group>();
        bool isHint = text_.empty() && !hasFocus();
        std::string before = text_.substr(0, hasFocus() ? Keyboard::caret_ : text_.size());
        std::string behind = text_.substr(before.size());
        if (hasFocus()) before += Keyboard::composing_;
        if (style_.hidden) before = dots(before), behind = dots(behind);
        auto line = Text::make(content, isHint ? style_.hint : before + behind, 0, 0, style_.fontSize,
                               isHint ? Color{150, 150, 150} : style_.color);
        double caret = Text::make(content, before, 0, 0, style_.fontSize, {0, 0, 0, 0})->width();
        constexpr double margin = 4;
        double room = size_.x - 2 * margin;
        double shift = hasFocus() ? std::max(0.0, caret - room) : 0;  // the caret stays in sight
        placeLeft(line, -size_.x / 2 + margin - shift);
        if (hasFocus() && std::fmod(gameTime(), 1000) < 500)
            Rectangle::make(content, -size_.x / 2 + margin + caret - shift, -style_.fontSize * 0.6, 1,
                            style_.fontSize * 1.2, style_.color);
        if (line->width() > room) content->setMask("image/mask/mask_100.png", size_.x / 100, size_.y / 100);
        painter.draw(*content);
    });
}

void Keyboard::tell(const Ref<TextField>& field, TextField::Event event) {
    if (auto listener = field->ended() ? nullptr : field->onEvent_) listener(event);
}

std::size_t Keyboard::before(const std::string& text, std::size_t place) {
    if (place) place--;
    while (place && continues(text, place))
        place--;
    return place;
}

std::size_t Keyboard::behind(const std::string& text, std::size_t place) {
    if (place < text.size()) place++;
    while (continues(text, place))
        place++;
    return place;
}

void Keyboard::insert(const std::string& text) {
    Ref<TextField> field = focus_;
    caret_ = std::min(caret_, field->text_.size());
    for (char sign : text) {
        bool isAllowed =
            std::uint8_t(sign) >= ' ' && (!field->style_.numeric || (sign >= '0' && sign <= '9'));
        if (isAllowed) field->text_.insert(caret_++, 1, sign);
    }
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
    composing_.clear();
    if (focus_) insert(text);
}

void Keyboard::compose(const std::string& text) { composing_ = text; }

bool Keyboard::key(const std::string& name, bool withControl) {
    if (!focus_) return false;
    const std::string& text = focus_->text_;
    caret_ = std::min(caret_, text.size());
    if (!composing_.empty()) return true;
    if (name == "backspace") erase(before(text, caret_), caret_);
    if (name == "delete") erase(caret_, behind(text, caret_));
    if (name == "left") caret_ = before(text, caret_);
    if (name == "right") caret_ = behind(text, caret_);
    if (name == "home") caret_ = 0;
    if (name == "end") caret_ = text.size();
    if (name == "v" && withControl) insert(pasteboard());
    if (name == "return") tell(Ref<TextField>(focus_), TextField::Event::submitted);
    return true;
}

void Keyboard::step() {
    for (const auto& field : std::exchange(left_, {}))
        tell(field, TextField::Event::ended);
}

void Keyboard::reset() {
    focus_ = nullptr;
    left_.clear();
    composing_.clear();
}
