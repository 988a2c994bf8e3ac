#include "ui/digits.h"

#include "engine/value.h"
#include "shell/images.h"

void drawNumOld(const Ref<Group>& group, const std::string& text, double x, double y, DigitStyle style) {
    double length = double(text.size()) * style.spacing;
    double end = x;
    if (style.align == DigitStyle::Align::center) end = x + (length + style.spacing) / 2;
    if (style.align == DigitStyle::Align::right) end = x + length;
    for (auto sign = text.rbegin(); sign != text.rend(); ++sign) {
        end -= style.spacing;
        setImage(group, "image/font/" + style.prefix + *sign + ".png", end, y, style.scale)->fill =
            style.tint;
    }
}

void drawNumOld(const Ref<Group>& group, double number, double x, double y, DigitStyle style) {
    bool hasSign = style.prefix == "shop_l_" || style.prefix == "shop_";
    std::string text = numberText(std::abs(number));
    if (number < 0 && hasSign) text.insert(0, "-");
    if (number < 0 && style.prefix.empty()) style.prefix = "-";
    drawNumOld(group, text, x, y, style);
}

void drawNum(const Ref<Group>& group, double number, double x, double y, const std::string& prefix) {
    drawNumOld(group, numberText(number), x, y,
               {.align = DigitStyle::Align::right, .prefix = prefix, .spacing = 19, .scale = 0.5});
}
