// Pixels, and the PNG files that hold them. Only the drawing code of the engine includes this.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

// Pixels with colours multiplied by their alpha, four bytes each.
struct Pixels {
    int width = 0, height = 0;
    std::vector<std::uint8_t> bytes = {};
    int density = 1;  // how many stand, each way, for one that the game lays out
};

// A file whose size is known and whose pixels are not: those take a while. Any thread may decode it.
struct PngFile {
    std::string bytes;
    Pixels blank;  // of the right size, still without bytes
};
std::optional<PngFile> openPng(const std::filesystem::path& file);
std::optional<PngFile> asPng(std::string bytes);
std::optional<Pixels> decodePng(const PngFile& file);

std::optional<Pixels> readPng(const std::filesystem::path& file);
bool writePng(const std::filesystem::path& file, Pixels pixels);
