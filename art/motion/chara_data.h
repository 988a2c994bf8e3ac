// Writes what the game knows of characters beside their pictures, below OUT/app/data/chara/: skeletons,
// tables of motions, voices, other bodies, and the sizes of the pictures that skills throw.
#pragma once

#include <filesystem>
#include <functional>
#include <string>

namespace art {

// art: the folder of the project. isPicture: whether the lists name a picture of that path. Does nothing
// while nothing has changed; false when something is wrong, which is printed with its file and line.
bool makeCharaData(const std::filesystem::path& art, const std::filesystem::path& out,
                   const std::function<bool(const std::string&)>& isPicture);

}  // namespace art
