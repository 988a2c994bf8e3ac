// A motion as the game plays it: keys with a pose each, straight lines between them. Compiled from the poses
// and times that an animator wrote.
#pragma once

#include "art/motion/timing.h"

#include <set>

namespace art {

class Record;

struct Key {
    int frame = 1;
    // For "base" and then each part of the skeleton; what is not in `told` stays at rest throughout.
    std::vector<Properties> parts;
    std::vector<Look> looks;
};

struct Motion {
    std::string name;
    bool loops = false;
    std::vector<Key> keys;
    std::vector<std::pair<int, std::vector<int>>> blows;  // frame, numbers
    std::set<std::pair<std::size_t, int>> told;           // part and property that keys after the first name
    Line line;                                            // where it was written

    int lastFrame() const { return keys.back().frame; }
};

// The weapon layers that a weapon type shows at rest; all others are hidden.
const std::vector<std::string>& shownWeapons(std::string_view weaponType);

Motion compile(const MotionText& text, const PoseBook& book, const Rig& rig, const Skeleton& skeleton,
               const std::vector<std::string>& weapons);

void write(Record& record, const Motion& motion, const Skeleton& skeleton);

}  // namespace art
