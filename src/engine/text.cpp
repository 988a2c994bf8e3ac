// Lays texts out in lines and draws their letters.
#include "engine/display.h"
#include "engine/font.h"
#include "engine/painter.h"

namespace {

constexpr int largestLetter = 160;  // in pixels; larger ones are stretched

// Signs that never begin a line: they hang over its end.
bool hangs(char32_t sign) {
    return std::u32string_view(U"、。，．」』）！？").find(sign) != std::u32string_view::npos;
}

bool isLatin(char32_t sign) { return sign > ' ' && sign < 0x2000; }

// An outline stands for copies of the text that lie over each other, three in most places.
Color covering(Color color) {
    color.a = 255 * (1 - std::pow(1 - color.a / 255, 3));
    return color;
}

}  // namespace

Ref<Text> Text::make(const Ref<Group>& parent, std::string text, double x, double y, double size, Color fill,
                     double boxWidth, double boxHeight) {
    auto made = std::make_shared<Text>();
    made->text_ = std::move(text);
    made->fontSize_ = size;
    made->wanted_ = {boxWidth, boxHeight};
    made->fill = fill;
    made->layOut();
    made->settle(parent, x, y);
    return made;
}

void Text::setText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    layOut();
}

void Text::setSize(double size) {
    fontSize_ = size;
    layOut();
}

void Text::centreLines() {
    isCentred_ = true;
    layOut();
}

void Text::layOut() {
    letters_.clear();
    double x = 0, widest = 0;
    int line = 0;
    std::size_t word = 0;  // the first letter that may move down to the next line
    char32_t last = 0;
    for (char32_t sign : font::signsOf(text_)) {
        if (sign == '\t') sign = ' ';
        if (sign == '\n') {
            x = 0;
            line++;
            word = letters_.size();
        }
        if (sign < ' ') continue;
        if (!isLatin(sign) || !isLatin(last)) word = letters_.size();
        last = sign;
        double width = font::advance(sign) * fontSize_;
        bool isFull = wanted_.x > 0 && x > 0 && x + width > wanted_.x + 0.01;
        if (isFull && sign != ' ' && !hangs(sign)) x = breakLine(word, ++line, x);
        letters_.push_back({sign, float(x), float(line)});
        x += width;
        widest = std::max(widest, x);
    }
    for (Letter& letter : letters_)
        letter.y = float((letter.y * font::lineHeight + font::baseline) * fontSize_);
    laidOut_ = {wanted_.x > 0 ? wanted_.x : widest,
                wanted_.y > 0 ? wanted_.y : (line + 1) * font::lineHeight * fontSize_};
    if (isCentred_) moveLinesToMiddle();
}

void Text::moveLinesToMiddle() {
    for (auto first = letters_.begin(); first != letters_.end();) {
        auto next =
            std::find_if(first, letters_.end(), [y = first->y](const Letter& each) { return each.y != y; });
        const Letter& last = *std::prev(next);
        double lineWidth = last.x + font::advance(last.sign) * fontSize_;
        for (; first != next; ++first)
            first->x += float((laidOut_.x - lineWidth) / 2);
    }
}

// Moves the last word down to a new line and answers where that goes on. A word that is longer than a whole
// line is cut instead.
double Text::breakLine(std::size_t word, int line, double x) {
    double shift = word < letters_.size() ? letters_[word].x : 0;
    if (shift == 0) return 0;
    for (std::size_t i = word; i < letters_.size(); i++) {
        letters_[i].x -= float(shift);
        letters_[i].y = float(line);
    }
    return x - shift;
}

Box Text::box() const {
    double reach = outline ? outline->reach : 0;
    double halfWidth = laidOut_.x / 2 + reach, halfHeight = laidOut_.y / 2 + reach;
    return {-halfWidth, -halfHeight, halfWidth, halfHeight};
}

// Letters are drawn in the size that they show. While a text grows or shrinks the last ones are stretched.
int Text::letterPixels(double scale) {
    int wanted = std::clamp(int(std::lround(fontSize_ * scale)), 1, largestLetter);
    bool rests = std::exchange(wantedPixels_, wanted) == wanted;
    if (rests || wanted > 1.5 * drawnPixels_ || wanted < 0.5 * drawnPixels_) drawnPixels_ = wanted;
    return drawnPixels_;
}

void Text::paint(Painter& painter) {
    int pixels = letterPixels(painter.scale());
    double pixelsPerPoint = pixels / fontSize_;
    Point start = {-laidOut_.x / 2, -laidOut_.y / 2};
    // Unturned letters lie on whole pixels, which keeps small signs sharp.
    bool isSharp = painter.isEven() && std::abs(painter.scale() - pixelsPerPoint) * laidOut_.x < 4;
    Point origin = painter.pixel(start);
    origin = {std::round(origin.x), std::round(origin.y)};
    auto drawAll = [&](Color color, auto glyphOf) {
        for (const Letter& letter : letters_) {
            const font::Glyph& glyph = glyphOf(letter.sign);
            if (!glyph.picture) continue;
            if (isSharp) {
                double x = std::round(letter.x * painter.scale()) + glyph.left;
                double y = std::round(letter.y * painter.scale()) + glyph.top;
                painter.letter(*glyph.picture, {origin.x + x, origin.y + y}, color);
                continue;
            }
            double left = start.x + letter.x + glyph.left / pixelsPerPoint;
            double top = start.y + letter.y + glyph.top / pixelsPerPoint;
            painter.picture(*glyph.picture,
                            {left, top, left + glyph.picture->width / pixelsPerPoint,
                             top + glyph.picture->height / pixelsPerPoint},
                            color);
        }
    };
    if (outline && outline->color.a > 0)
        drawAll(covering(outline->color), [&](char32_t sign) -> const font::Glyph& {
            return font::outline(sign, pixels, outline->reach * pixelsPerPoint);
        });
    drawAll(fill, [&](char32_t sign) -> const font::Glyph& { return font::glyph(sign, pixels); });
}
