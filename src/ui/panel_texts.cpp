/*
 * Makes each text at x 0 and then moves it until its left or right edge stands at the given place.
 */
#include "ui/panel_texts.h"

Ref<Text> leftText(const Ref<Group>& parent, const std::string& text, double left, double y, double size,
                   Color color, double most) {
    auto made = newText(parent, text, 0, y, {.size = size, .color = color});
    // Before the placing, since a change of width afterwards could move the edge. 0 means no
    // limit.
    if (most > 0) fitWords(made, most);
    placeLeft(made, left);
    return made;
}

Ref<Text> rightText(const Ref<Group>& parent, const std::string& text, double right, double y, double size,
                    Color color) {
    auto made = newText(parent, text, 0, y, {.size = size, .color = color});
    placeRight(made, right);
    return made;
}

Ref<Text> leftLabel(const Ref<Group>& parent, const std::string& text, double left, double y, double size,
                    Color color, double most) {
    auto made = newText(parent, text, 0, y, {.size = size, .color = color, .outline = Outline::Kind::dark});
    if (most > 0) fitWords(made, most);
    placeLeft(made, left);
    return made;
}

std::string promotedName(const std::string& name, int color) {
    // Step 1 and below show the bare name; 3 gives "+2".
    return color > 1 ? name + "+" + std::to_string(color - 1) : name;
}
