// Numbers drawn with one picture a character: levels and quantities of thumbnails, damage in battle.
#pragma once

#include "engine/display.h"

#include <string>

struct DigitStyle {
    enum class Align {
        left,    // ends one spacing left of x
        center,  // around x
        right,   // begins at x
    };

    Align align = Align::left;
    std::string prefix = "";  // which digits: "lv_", "lv", "damage_"
    double spacing = 16;
    double scale = 0.8;
    Color tint = white;
};

// Adds the pictures to what the group holds. The text may hold every character that has a picture.
void drawNumOld(const Ref<Group>& group, const std::string& text, double x, double y, DigitStyle style);
