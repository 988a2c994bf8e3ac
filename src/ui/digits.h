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
// A number below 0 is drawn without its sign, in the digits "-" when none are named; those of the shops have
// a sign of their own.
void drawNumOld(const Ref<Group>& group, double number, double x, double y, DigitStyle style);
// Digits of half size, 19 points apart, from x on.
void drawNum(const Ref<Group>& group, double number, double x, double y, const std::string& prefix = "");
