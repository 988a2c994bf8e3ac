// Writes what the game knows of characters beside their pictures, below OUT/app/data/chara/: skeletons,
// tables of motions, voices, other bodies, and the sizes of the pictures that skills throw.
#pragma once

#include "art/catalogue.h"

namespace art {

// art: the folder of the project. pictures: what the lists name, so that a motion can't ask for a face that
// nobody draws. Does nothing while nothing has changed; false when something is wrong, which is printed with
// its file and line.
bool makeCharaData(const std::filesystem::path& art, const std::filesystem::path& out,
                   const std::vector<Picture>& pictures);

}  // namespace art
