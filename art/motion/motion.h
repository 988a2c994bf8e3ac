// A motion as the game plays it: keys with a pose each, straight lines between them. Compiled from the poses
// and times that an animator wrote.
#pragma once

#include "art/motion/timing.h"
#include "art/motion/trail.h"

#include <nlohmann/json_fwd.hpp>
#include <set>

namespace art {

struct Key {
    int frame = 1;
    // For "base" and then each part of the skeleton; what is not in `told` stays at rest throughout.
    Pose parts;
    std::vector<Look> looks = {};
    std::vector<std::pair<std::size_t, Properties>> trails = {};  // which, and where it lies
};

struct Motion {
    std::string name;
    bool loops = false;
    std::vector<Key> keys = {};
    std::vector<std::pair<int, std::vector<int>>> blows = {};  // frame, numbers
    std::vector<Trail> trails = {};
    Tip tip = {};
    std::set<std::pair<std::size_t, int>> told = {};  // part and property that keys after the first name
    Line line;                                        // where it was written

    int lastFrame() const { return keys.back().frame; }
};

// The parts that show a weapon of that kind at rest; all others that could are hidden.
const std::vector<std::string>& shownWeapons(std::string_view weaponType);

Motion compile(const MotionText& text, const PoseBook& book, const Rig& rig, const Skeleton& skeleton,
               const std::vector<std::string>& weapons);

// One key with the body as it is drawn; it shows only these weapons.
Motion placeholder(std::string name, const Skeleton& skeleton, const std::vector<std::string>& weapons);

nlohmann::ordered_json recordOf(const Motion& motion, const Skeleton& skeleton);

}  // namespace art
