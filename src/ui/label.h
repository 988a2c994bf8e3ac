// Texts of the game: plain or outlined, in its one font, centred on their place.
#pragma once

#include "engine/display.h"

#include <string>

struct Outline {
    enum class Kind { none, dark, white, color };

    Kind kind = Kind::none;
    Color color = {};

    Outline() = default;
    Outline(Kind plainKind) : kind(plainKind) {}
    Outline(Color own) : kind(Kind::color), color(own) {}
};

// Members stand in the order in which they must be named.
struct TextStyle {
    double size = 16;
    std::optional<Color> color = {};  // black for plain texts, white for outlined ones
    Outline outline = {};
    double width = 0, height = 0;  // a box: the width wraps, the height is kept
    bool emboss = false;           // plain texts only: a soft light around the letters
};

// "\n", a backslash followed by n, and "￥ｎ" all break the line.
Ref<Text> newText(const Ref<Group>& parent, const std::string& text, double x, double y,
                  TextStyle style = {});
// White with the brown outline of all labels.
Ref<Text> newLabel(const Ref<Group>& parent, const std::string& text, double x, double y, double size);

// White, and squeezed when the text has more than that many bytes: for names and messages of any length.
Ref<Text> flexibleLengthText(const Ref<Group>& parent, const std::string& text, double x, double y,
                             int mostBytes, TextStyle style = {});

// Squeezes to at most that many points; never stretches.
void fitWidth(const Ref<Text>& text, double most);
void fitHeight(const Ref<Text>& text, double most);
// Writes long words smaller, down to that part of their size, before it squeezes them.
void fitWords(const Ref<Text>& text, double most, double leastSize = 0.75);
// Squeezes by the number of bytes, for names of varying length.
void fitWidthLen(const Ref<Text>& text, int mostBytes);
std::string withLineBreaks(const std::string& text);
