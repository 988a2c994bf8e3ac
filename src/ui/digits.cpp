#include "ui/digits.h"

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
