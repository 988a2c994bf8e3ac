// The last step of every picture: from SVG text to a PNG file.
#pragma once

#include <filesystem>
#include <string>

void renderPicture(const std::string& svg, const std::filesystem::path& file);
