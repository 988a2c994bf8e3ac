// Figures and their skeletons, as art/motion/skeletons/ describes them: which parts a figure has, where their
// joints lie, and in the lines below "rig" what moves them.
#pragma once

#include "art/motion/geometry.h"
#include "art/page.h"

#include <map>
#include <memory>

namespace art {

struct BodyPart {
    std::string name;
    int parent = -1;    // place in the list; -1: the figure itself
    Spot joint = {};    // at rest, from the feet
    Spot picture = {};  // its middle, from the joint
    double pictureScale = 1, pictureTurn = 0;
};

struct Skeleton {
    std::string id;      // "10001", "mannequin_f"
    std::string folder;  // of its pictures, below image/document/
    std::vector<BodyPart> parts;
    std::shared_ptr<const std::vector<Line>> rig;

    int find(std::string_view part) const;  // -1: has none
};

using Skeletons = std::map<std::string, Skeleton, std::less<>>;

Skeletons readSkeletons(const std::filesystem::path& folder);
void addSkeletons(Skeletons& skeletons, const std::vector<Line>& lines);

// The record that the game builds a body from.
std::string skeletonRecord(const Skeleton& skeleton);

}  // namespace art
