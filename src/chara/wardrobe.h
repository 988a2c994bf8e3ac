// Wardrobe: which pictures a part of a body shows. Worn equipment takes the place of the body's own. Only the
// files of this folder include this.
#pragma once

#include "chara/character_body.h"

#include <map>
#include <set>

class Wardrobe {
public:
    // `secondBlade`: 'L' or 'R', the hand that holds another blade than the first; 0: none does.
    Wardrobe(const Figure& figure, std::string folder, char secondBlade);

    // The plain picture and its variants 1, 2, ..., as many as there are. None: an empty part.
    std::vector<std::string> picturesOf(const std::string& part);

private:
    using Files = std::set<std::string, std::less<>>;

    std::string pictureOf(const std::string& part, const std::string& variant);
    std::vector<std::string> weaponPictures(const std::string& part, const std::string& variant) const;
    std::vector<std::string> ownOrWorn(const std::string& part, const std::string& variant) const;
    bool exists(const std::string& file);

    const Figure& figure_;
    const std::string folder_;
    const char secondBlade_;
    std::map<std::string, const Files*, std::less<>> folders_;  // those looked into for this body
};
