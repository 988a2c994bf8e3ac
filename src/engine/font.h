// The game's one font: the first file in the application's folder "font", and behind it the others for the
// signs that it lacks. Each letter is drawn once in each size and kept on the pages of the atlas.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

class Picture;

namespace font {

struct Glyph {
    std::shared_ptr<const Picture> picture;  // none for blanks
    int left, top;                           // of the picture, in pixels from the baseline's start
};

// In ems: a letter's width, the height of a line, and how far the baseline lies below a line's top.
double advance(char32_t sign);
constexpr double lineHeight = 1.4;
constexpr double baseline = 1.08;

const Glyph& glyph(char32_t sign, int pixels);
// What lies behind an outlined letter and reaches so many pixels beyond it.
const Glyph& outline(char32_t sign, int pixels, double reach);
// Forgets letters when there are too many. Not while some wait to be drawn.
void tidy();
void close();

std::vector<char32_t> signsOf(std::string_view utf8);
// Whether each sign leaves its mark: some font has it, and it is no blank.
bool shows(std::string_view utf8);

}  // namespace font
