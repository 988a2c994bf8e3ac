// A line to type into, on a light plate. Where a screen has a picture for the plate it takes a bare
// TextField.
#pragma once

#include "engine/textfield.h"

Ref<TextField> newInputField(const Ref<Group>& parent, double x, double y, double width, double height,
                             TextField::Style style, std::function<void(TextField::Event)> onEvent = {});
// Whether a typed text can't be taken: it holds a blank, a sign that the game can't draw, or one that parts
// the words of a request.
bool isRefusedInput(const std::string& text);
