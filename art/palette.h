// The colours of the game's pictures. A material (gold, wood, leaf ...) has five tones, from the rim of
// light to the deepest shade; any other colour gets its tones by mixing with warm light and deep brown.
#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>

namespace art {

class Palette {
public:
    // Reads lines of a name and five colours, or one colour for a name without tones of its own.
    explicit Palette(const std::filesystem::path& file);

    bool knows(std::string_view name) const { return materials_.contains(name); }
    // "shine", "light", "base", "shade", "deep" of a material's name or of a colour such as #4ba6ea.
    std::string tone(const std::string& colour, const std::string& tone) const;

private:
    std::map<std::string, std::array<std::string, 5>, std::less<>> materials_;
};

// From one colour to the other, part 0 to 1.
std::string mixColours(const std::string& from, const std::string& to, double part);
// How much "red", "green" or "blue" a colour such as #4ba6ea holds, from 0 to 1.
double shareOf(const std::string& colour, const std::string& channel);

}  // namespace art
