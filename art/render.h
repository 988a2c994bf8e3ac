// The last step of every picture: from SVG text to a PNG file.
#pragma once

#include <filesystem>
#include <string>

// "density" times finer than it is laid out. The file says so, and the game shows it at its size all the
// same.
void renderPicture(const std::string& svg, const std::filesystem::path& file, int density = 1);
