// The last step of every picture: from SVG text to a PNG file.
#pragma once

#include <filesystem>
#include <string>

// Pixels a metre (72 an inch) of a picture that is drawn as large as it is laid out; a finer one tells its
// own in the chunk pHYs, right after the header of its file.
constexpr int plainFineness = 2835;

// "density" times finer than it is laid out. The game shows it at its size all the same.
void renderPicture(const std::string& svg, const std::filesystem::path& file, int density = 1);
