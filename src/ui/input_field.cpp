/*
 * Makes a text field on an outlined plate, and tells whether an entered text must be refused.
 */
#include "ui/input_field.h"

#include "engine/font.h"
#include "shell/setting.h"
#include "shell/words.h"

Ref<TextField> newInputField(const Ref<Group>& parent, double x, double y, double width, double height,
                             TextField::Style style, std::function<void(TextField::Event)> onEvent) {
    // The plate is given by its upper left corner, the field by its centre.
    auto plate = Rectangle::make(parent, x - width / 2, y - height / 2, width, height, {255, 250, 236}, 6);
    plate->stroke = setting().fontColor;
    plate->strokeWidth = 2;
    return TextField::make(parent, x, y, width, height, std::move(style), std::move(onEvent));
}

// One reason is enough: a listed word, an & or @, or characters that the font can't show.
bool isRefusedInput(const std::string& text) {
    return ngWordCheck(text) || text.find_first_of("&@") != std::string::npos || !font::shows(text);
}
