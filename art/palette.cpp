/*
 * Reads materials with five tones each from a text file and works out the tones of colours that
 * have no entry. Colours are taken apart by channels, which throws on anything that does not read
 * as #rrggbb, and mixColours puts the numbers together again. The constructor checks all tones of
 * a line, so a bad colour is found at loading and not when a picture first asks for it.
 */
#include "art/palette.h"

#include <cmath>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace art {

namespace {

constexpr std::array<std::string_view, 5> toneNames = {"shine", "light", "base", "shade", "deep"};
constexpr auto warmLight = "#fff6d8";
constexpr auto deepBrown = "#491800";

std::array<int, 3> channels(const std::string& colour) {
    std::array<int, 3> parts{};
    if (colour.size() != 7 ||
        std::sscanf(colour.c_str(), "#%2x%2x%2x", &parts[0], &parts[1], &parts[2]) != 3) {
        throw std::runtime_error("\"" + colour + "\" is no colour like #4ba6ea and no name of the palette");
    }
    return parts;
}

// The order is that of toneNames, since Palette::tone uses one index for both.
std::array<std::string, 5> tonesOf(const std::string& colour) {
    return {mixColours(colour, warmLight, 0.75), mixColours(colour, warmLight, 0.4), colour,
            mixColours(colour, deepBrown, 0.28), mixColours(colour, deepBrown, 0.55)};
}

}  // namespace

Palette::Palette(const std::filesystem::path& file) {
    std::ifstream lines(file);
    if (!lines) throw std::runtime_error("cannot read " + file.string());
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string name;
        if (!(words >> name) || name == "//") continue;
        std::array<std::string, 5> tones;
        words >> tones[0];
        // A second word decides: with it all five tones must follow, as a missing one stays empty
        // and fails the check below; without it they are mixed from the first.
        if (words >> tones[1]) {
            words >> tones[2] >> tones[3] >> tones[4];
        } else {
            tones = tonesOf(tones[0]);
        }
        for (const std::string& tone : tones)
            channels(tone);
        materials_[name] = tones;
    }
}

std::string Palette::tone(const std::string& colour, const std::string& tone) const {
    for (std::size_t i = 0; i < toneNames.size(); i++) {
        if (toneNames[i] != tone) continue;
        auto found = materials_.find(colour);
        return found == materials_.end() ? tonesOf(colour)[i] : found->second[i];
    }
    throw std::runtime_error("\"" + tone + "\" is no tone: there are shine, light, base, shade and deep");
}

std::string mixColours(const std::string& from, const std::string& to, double part) {
    std::array<int, 3> a = channels(from), b = channels(to);
    char mixed[8];
    // Half way from 00 to ff is 127.5, which rounds to hex 80. A part outside 0 to 1 could wrap
    // round in the mask.
    auto channel = [&](int i) { return unsigned(std::lround(a[i] + (b[i] - a[i]) * part)) & 0xff; };
    std::snprintf(mixed, sizeof mixed, "#%02x%02x%02x", channel(0), channel(1), channel(2));
    return mixed;
}

double shareOf(const std::string& colour, const std::string& channel) {
    // Any name but red and green counts as blue.
    std::size_t place = channel == "red" ? 0 : channel == "green" ? 1 : 2;
    return channels(colour)[place] / 255.0;
}

}  // namespace art
