#include "engine/display.h"
#include "engine/font.h"
#include "engine/painter.h"

namespace {

// Where the copies of an outlined text lie, in shares of the outline's reach; then comes the text itself.
constexpr std::array<Point, 8> around = {{{0, -1},
                                          {2 / 3., -2 / 3.},
                                          {1, 0},
                                          {2 / 3., 2 / 3.},
                                          {0, 1},
                                          {-2 / 3., 2 / 3.},
                                          {-1, 0},
                                          {-2 / 3., -2 / 3.}}};

constexpr int largestLetter = 160;  // in pixels; larger ones are stretched

// Signs that never begin a line: they hang over its end.
bool hangs(char32_t sign) {
    return std::u32string_view(U"、。，．」』）！？").find(sign) != std::u32string_view::npos;
}

bool isLatin(char32_t sign) { return sign > ' ' && sign < 0x2000; }

}  // namespace

Ref<Text> Text::make(const Ref<Group>& parent, std::string text, double x, double y, double size, Color fill,
                     double boxWidth, double boxHeight) {
    auto made = std::make_shared<Text>();
    made->text_ = std::move(text);
    made->fontSize_ = size;
    made->wanted_ = {boxWidth, boxHeight};
    made->fill = fill;
    made->x = x;
    made->y = y;
    made->layOut();
    parent->insert(made);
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

void Text::layOut() {
    letters_.clear();
    std::vector<char32_t> signs = font::signsOf(text_);
    double x = 0, line = 0, widest = 0;
    std::size_t wordStart = 0;  // the first letter that may move down to the next line
    for (std::size_t i = 0; i < signs.size(); i++) {
        char32_t sign = signs[i];
        if (sign == '\r') continue;
        if (sign == '\n') {
            x = 0;
            line++;
            wordStart = letters_.size();
            continue;
        }
        double width = font::advance(sign) * fontSize_;
        if (!isLatin(sign) || (i && !isLatin(signs[i - 1]))) wordStart = letters_.size();
        if (wanted_.x > 0 && x > 0 && x + width > wanted_.x + 0.01 && sign != ' ' && !hangs(sign)) {
            line++;
            // A word longer than a whole line is cut where it ends.
            bool moves = wordStart < letters_.size() && letters_[wordStart].x > 0;
            double shift = moves ? letters_[wordStart].x : x;
            for (std::size_t k = wordStart; moves && k < letters_.size(); k++) {
                letters_[k].x -= float(shift);
                letters_[k].y = float(line);
            }
            x -= shift;
        }
        letters_.push_back({sign, float(x), float(line)});
        x += width;
        widest = std::max(widest, x);
    }
    for (Letter& letter : letters_)
        letter.y = float((letter.y * font::lineHeight + font::baseline) * fontSize_);
    laidOut_ = {wanted_.x > 0 ? wanted_.x : widest,
                wanted_.y > 0 ? wanted_.y : (line + 1) * font::lineHeight * fontSize_};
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
    auto drawAll = [&](Point shift, Color color) {
        for (const Letter& letter : letters_) {
            const font::Glyph& glyph = font::glyph(letter.sign, pixels);
            if (!glyph.picture) continue;
            if (isSharp) {
                double x = std::round(letter.x * painter.scale()) + glyph.left + shift.x * painter.scale();
                double y = std::round(letter.y * painter.scale()) + glyph.top + shift.y * painter.scale();
                painter.letter(*glyph.picture, {origin.x + x, origin.y + y}, color);
                continue;
            }
            double left = start.x + letter.x + shift.x + glyph.left / pixelsPerPoint;
            double top = start.y + letter.y + shift.y + glyph.top / pixelsPerPoint;
            painter.picture(*glyph.picture,
                            {left, top, left + glyph.picture->width / pixelsPerPoint,
                             top + glyph.picture->height / pixelsPerPoint},
                            color);
        }
    };
    if (outline && outline->color.a > 0)
        for (Point copy : around)
            drawAll({copy.x * outline->reach, copy.y * outline->reach}, outline->color);
    drawAll({0, 0}, fill);
}
