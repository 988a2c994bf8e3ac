#include "battle/view/number_show.h"

#include "server/master_rows.h"
#include "ui/digits.h"

namespace {

constexpr int NUMBER_GAP = 12;  // steps
constexpr double digitWidth = 26;
constexpr double ceiling = 82;  // above it are buttons

Color colourOf(double amount, NumberKind kind) {
    if (kind == NumberKind::EN) return {230, 233, 101};
    if (amount > 0) return {96, 226, 0};
    if (kind == NumberKind::strong) return {255, 60, 0};
    if (kind == NumberKind::weak) return {73, 164, 255};
    return white;
}

double sizeOf(NumberKind kind, bool critical) {
    if (critical || kind == NumberKind::strong) return 1.5;
    return kind == NumberKind::weak ? 0.75 : 1;
}

// Numbers of a strong blow lie on a white edge in a brown one, so that they stand out before any fighter.
// All edges lie below all digits, or each would cut into the one before.
Ref<Group> write(const Ref<Group>& layer, const std::string& text, Color colour, double size) {
    auto number = Group::make(layer);
    DigitStyle style = {.align = DigitStyle::Align::center, .spacing = digitWidth * size, .scale = size};
    for (const char* edge : {"strong_rim_", "strong_"}) {
        style.prefix = edge;
        if (size > 1) drawNumOld(number, text, 0, 0, style);
    }
    style.prefix = "damage_";
    style.tint = colour;
    drawNumOld(number, text, 0, 0, style);
    return number;
}

}  // namespace

// Over a hero's head it would lie on the face of whoever stands behind him.
void NumberShow::add(const Actor& actor, Point feet, double amount, NumberKind kind, bool critical) {
    bool isAtBody = actor.sheet.no < firstMonster;
    waiting_[actor.serial].numbers.push_back({.x = feet.x,
                                              .y = feet.y - (isAtBody ? 26 : 84),
                                              .rise = isAtBody ? 14.0 : 60.0,
                                              .isAtBody = isAtBody,
                                              .amount = amount,
                                              .kind = kind,
                                              .critical = critical});
}

void NumberShow::step(int steps) {
    for (auto& [actor, line] : waiting_) {
        line.pause -= steps;
        if (line.numbers.empty() || line.pause > 0) continue;
        show(line.numbers.front(), line);
        line.numbers.pop_front();
        line.pause = NUMBER_GAP;
    }
}

// Both in the size to which they grow.
bool NumberShow::touchesOther(const Ref<Group>& number, const Line& own) const {
    for (const auto& [actor, line] : waiting_)
        for (const Ref<Group>& other : line.atBody)
            if (&line != &own && alive(other) &&
                std::abs(other->x - number->x) < (other->width() + number->width()) * 0.2 + 4 &&
                std::abs(other->y - number->y) < (other->height() + number->height()) * 0.2)
                return true;
    return false;
}

void NumberShow::show(const Number& number, Line& line) const {
    // A share of somebody's health has a fraction, but no picture shows a point.
    std::string text = (number.amount > 0 ? "+" : "") + numberText(std::round(number.amount));
    double size = sizeOf(number.kind, number.critical);
    auto group = write(layer_, text, colourOf(number.amount, number.kind), size);
    double half = group->width() * 0.2, x = number.x;
    // In a flurry large ones would cover each other, so every other one rises beside the one before.
    bool isCrowded =
        line.half > 0 && line.pause > -NUMBER_GAP && (number.isAtBody || std::max(size, line.size) > 1);
    line.isAside = isCrowded && !line.isAside;
    if (line.isAside) x += (half + line.half) * (x < screenWidth / 2 ? 1 : -1);
    line.size = size;
    line.half = half;
    // Those that hardly rise give way to the next.
    if (number.isAtBody) {
        Ref<Group>& last = line.atBody[line.isAside];
        del(last);
        last = group;
    }
    group->x = std::clamp(x, half, std::max(half, screenWidth - half));
    group->y = std::max(number.y, ceiling + 32);
    // Side by side, those of two heroes who are struck at once would read as one.
    if (number.isAtBody)
        while (touchesOther(group, line))
            group->y -= 4;
    double y = group->y, top = std::max(y - number.rise, ceiling);
    group->xScale = group->yScale = 0.1;
    group->alpha = 0;
    auto remove = [group] { group->remove(); };
    if (number.amount > 0) {
        time_.tr(group, {.time = 100, .ease = Ease::outCirc, .xScale = 0.4, .yScale = 0.4, .tag = "font"});
        time_.tr(group, {.time = 100, .alpha = 1, .tag = "font"});
        time_.tr(group, {.time = 1000, .y = top, .tag = "font"});
        time_.tr(group, {.time = 600, .delay = 600, .alpha = 0, .tag = "font", .onEnd = remove});
        return;
    }
    auto rise = [this, group, remove, top] {
        time_.tr(group, {.time = 500, .y = top, .tag = "font", .onEnd = remove});
        // Late, so that it can be read to the end.
        time_.tr(group, {.time = 500, .ease = Ease::inCubic, .alpha = 0, .tag = "font"});
    };
    time_.tr(group, {.time = 300,
                     .ease = Ease::outCirc,
                     .y = (y + top) / 2,
                     .xScale = 0.4,
                     .yScale = 0.4,
                     .alpha = 1,
                     .tag = "font",
                     .onEnd = rise});
}
