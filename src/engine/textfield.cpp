/*
 * Edits one line of UTF-8 text. Keys, typing and touches end in `moveCaret` or `replace`, which
 * keep `caret_` and `mark_` as byte positions at the edges of signs; the two are equal when
 * nothing is chosen. Unfinished input stays apart in `composing_` and is only shown at the caret.
 * Drawing keeps no state: each frame is built from these fields, and touches are placed with the
 * same measurements, so a finger finds the sign it sees.
 */
#include "engine/textfield.h"

#include "engine/clock.h"
#include "engine/font.h"
#include "engine/painter.h"
#include "engine/system.h"

namespace {

constexpr double margin = 4;

// Whether a byte of UTF-8 text belongs to the sign before it.
bool continues(const std::string& text, std::size_t place) {
    // Such bytes have the form 10xxxxxx: "é" is C3 A9, and A9 masked with C0 gives 80. The end of
    // the text counts as the start of a sign, which stops the loops below.
    return place < text.size() && (std::uint8_t(text[place]) & 0xc0) == 0x80;
}

// The start of the sign before `place`, or 0 at the beginning. In "aé", 3 steps to 2, inside the
// "é", and on to 1.
std::size_t before(const std::string& text, std::size_t place) {
    if (place) place--;
    while (place && continues(text, place))
        place--;
    return place;
}

// The end of the sign at `place`: in "aé", 1 leads to 3. At the end of the text it stays where it
// is.
std::size_t behind(const std::string& text, std::size_t place) {
    if (place < text.size()) place++;
    while (continues(text, place))
        place++;
    return place;
}

}  // namespace

Ref<TextField> TextField::make(const Ref<Group>& parent, double x, double y, double width, double height,
                               Style style, std::function<void(Event)> onEvent) {
    auto field = std::make_shared<TextField>();
    field->size_ = {width, height};
    field->style_ = std::move(style);
    field->onEvent_ = std::move(onEvent);
    field->onTouch = [](TouchEvent& event) {
        // The field comes from the event, as a captured reference would make the field own itself.
        // The sender sets the target to the listening object before the call, so the cast holds.
        static_cast<TextField&>(*event.target).touch(event);
        return true;
    };
    field->onTap = [](TouchEvent&) { return true; };
    field->settle(parent, x, y);
    return field;
}

void TextField::setText(std::string text) {
    bool wasAtEnd = caret_ >= text_.size();
    text_ = std::move(text);
    // A caret at the end stays at the end; any other keeps its position as far as the new text
    // allows. If that falls inside a sign it moves back: 2 in "aé" becomes 1.
    std::size_t place = wasAtEnd ? text_.size() : std::min(caret_, text_.size());
    while (continues(text_, place))
        place--;
    moveCaret(place, false);
}

void TextField::dropAll() {
    // The listener goes first, so it hears nothing that the base class may set off while letting
    // go.
    onEvent_ = nullptr;
    TextInput::dropAll();
}

void TextField::tell(Event event) {
    // Calls a copy, since the listener may cause `onEvent_` to be cleared while it runs.
    if (auto listener = onEvent_) listener(event);
}

// --- what is typed ---------------------------------------------------------------------------------------

void TextField::type(const std::string& text) {
    std::string allowed;
    // Drops control signs such as line breaks; the unsigned comparison lets the bytes of longer
    // signs through. A numeric field turns "12a3" into "123". If nothing is left, the chosen text
    // stays.
    std::copy_if(text.begin(), text.end(), std::back_inserter(allowed), [&](char sign) {
        return std::uint8_t(sign) >= ' ' && (!style_.numeric || (sign >= '0' && sign <= '9'));
    });
    if (!allowed.empty()) replaceChosen(allowed);
}

void TextField::compose(const std::string& text) {
    // The first unfinished text removes what was chosen. Later calls find nothing chosen, so
    // `replace` returns without an event.
    if (!text.empty()) replaceChosen("");
    composing_ = text;
}

void TextField::press(const TypedKey& key) {
    const std::string& name = key.name;
    bool hasChosen = caret_ != mark_;
    // With nothing chosen one whole sign goes, however many bytes it has. At the start of the text
    // the range is empty and nothing happens.
    if (name == "backspace") hasChosen ? replaceChosen("") : replace(before(text_, caret_), caret_, "");
    if (name == "delete") hasChosen ? replaceChosen("") : replace(caret_, behind(text_, caret_), "");
    if (name == "left") moveCaret(before(text_, caret_), key.withShift);
    if (name == "right") moveCaret(behind(text_, caret_), key.withShift);
    if (name == "home") moveCaret(0, key.withShift);
    if (name == "end") moveCaret(text_.size(), key.withShift);
    if (name == "tab") goToNeighbour(key.withShift);
    if (name == "return") tell(Event::submitted);
    if (name == "back") setFocus(false);
    if (!key.withControl) return;
    if (name == "a") chooseAll();
    // Goes through `type`, so pasted text is filtered like typed text.
    if (name == "v") type(pasteboard());
    // A hidden field gives nothing to the pasteboard, and Ctrl+X does not cut there either.
    if ((name != "c" && name != "x") || !hasChosen || style_.hidden) return;
    copyToPasteboard(chosen());
    if (name == "x") replaceChosen("");
}

void TextField::chooseAll() {
    mark_ = 0;
    caret_ = text_.size();
}

// `mark_` is the end that stays: keeping it while the caret moves stretches or shrinks the choice,
// in either direction.
void TextField::moveCaret(std::size_t place, bool keepsMark) {
    caret_ = place;
    if (!keepsMark) mark_ = place;
}

std::string TextField::chosen() const {
    auto [from, to] = std::minmax(caret_, mark_);
    return text_.substr(from, to - from);
}

void TextField::replaceChosen(const std::string& with) {
    auto [from, to] = std::minmax(caret_, mark_);
    replace(from, to, with);
}

// Each edit by the player passes through here. Replacing 1 to 3 of "abcd" with "X" gives "aXd" and
// caret 2. The event comes last, so a listener sees text and caret in their new state.
void TextField::replace(std::size_t from, std::size_t to, const std::string& with) {
    if (from == to && with.empty()) return;
    text_.replace(from, to - from, with);
    moveCaret(from + with.size(), false);
    tell(Event::editing);
}

void TextField::goToNeighbour(bool backwards) {
    std::vector<TextField*> fields;
    for (const auto& each : parent()->children())
        if (auto field = dynamic_cast<TextField*>(each.get()); field && field->visible)
            fields.push_back(field);
    std::size_t here = std::size_t(std::ranges::find(fields, this) - fields.begin());
    // Wraps around at both ends. Backwards adds the count less one, as the unsigned index must not
    // fall below 0: of three fields, 0 leads to 2.
    TextField* next = fields[(here + (backwards ? fields.size() - 1 : 1)) % fields.size()];
    next->setFocus(true);
    next->chooseAll();
}

void TextField::touch(const TouchEvent& event) {
    double x = fromScreen({event.x, event.y}).x;
    if (event.phase == TouchEvent::Phase::began) {
        moveCaret(placeAt(x), false);
        setFocus(true);
        // Keeps the drag with this field when the finger leaves it. The mark stays where the touch
        // began and the caret follows.
        setTouchFocus(event.target);
    } else if (event.phase == TouchEvent::Phase::moved) {
        moveCaret(placeAt(x), true);
    }
}

std::size_t TextField::placeAt(double x) const {
    double start = lineStart();
    std::size_t place = 0;
    for (std::size_t next = 0; place < text_.size(); place = next) {
        next = behind(text_, place);
        // The middle of each sign decides: for one that spans 20 to 30, 24 puts the caret before
        // it and 26 behind it. Beyond the last sign the result is the end of the text.
        double middle = (widthOf(text_.substr(0, place)) + widthOf(text_.substr(0, next))) / 2;
        if (x < start + middle) break;
    }
    return place;
}

// --- what it looks like ----------------------------------------------------------------------------------

std::string TextField::shown(const std::string& part) const {
    if (!style_.hidden) return part;
    std::string dots;
    // Steps by signs, so a sign of three bytes shows one dot.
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

// Empty without the focus, so `lineStart` then shows a long text from its beginning.
std::string TextField::textBeforeCaret() const {
    return hasFocus() ? text_.substr(0, caret_) + composing_ : "";
}

double TextField::lineStart() const {
    double room = size_.x - 2 * margin;
    // In a field 108 wide the room is 100. With 130 before the caret, 30 are hidden: the text
    // starts at -80 and the caret lands at 50, one margin from the right edge.
    double hidden = std::max(0.0, widthOf(textBeforeCaret()) - room);  // the caret stays in sight
    return margin - size_.x / 2 - hidden;
}

void TextField::paint(Painter& painter) { painter.drawCut(*content(), box()); }

// Everything in the field, made anew for each frame.
Ref<Group> TextField::content() const {
    auto content = std::make_shared<Group>();
    double start = lineStart(), height = style_.fontSize * 1.2;
    if (!hasFocus()) {
        auto text = text_.empty() ? Text::make(content, style_.hint, 0, 0, style_.fontSize, {150, 150, 150})
                                  : Text::make(content, shown(text_), 0, 0, style_.fontSize, style_.color);
        placeLeft(text, start);
        return content;
    }
    if (caret_ != mark_ && composing_.empty()) {
        auto [from, to] = std::minmax(caret_, mark_);
        Color shade = style_.color;
        shade.a = 60;
        // Made before the text, so that it lies behind the letters.
        Rectangle::make(content, start + widthOf(text_.substr(0, from)), -height / 2, widthOf(chosen()),
                        height, shade);
    }
    std::string typed = textBeforeCaret();
    auto text = Text::make(content, shown(typed + text_.substr(caret_)), 0, 0, style_.fontSize, style_.color);
    placeLeft(text, start);
    // The caret stands behind the unfinished text, so the line under that text starts its width
    // further left.
    double caret = start + widthOf(typed), unfinished = widthOf(composing_);
    Rectangle::make(content, caret - unfinished, height / 2, unfinished, 1, style_.color);
    // Blinks: visible in the first half of every 1000 of game time.
    if (std::fmod(gameTime(), 1000) < 500)
        Rectangle::make(content, caret, -height / 2, 1, height, style_.color);
    return content;
}
