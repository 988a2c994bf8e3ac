// Plays a motion by the rules of the game, keys and straight lines, so that strips and tests show what
// players will see. Frames come one after the other.
#pragma once

#include "art/motion/motion.h"

namespace art {

class Player {
public:
    Player(const Skeleton& skeleton, const Motion& motion);

    int frame() const { return frame_; }
    void step();

    // Where a point of a part is, in body units from the feet.
    Spot spot(int part, Spot point) const;
    // "base" is part -1.
    const Properties& values(int part) const { return parts_[std::size_t(part) + 1]; }
    int picture(int part) const { return pictures_[std::size_t(part)]; }
    bool strikes() const;

private:
    void apply(const Key& key);
    void look(const Key& key);

    const Skeleton& skeleton_;
    const Motion& motion_;
    std::vector<Properties> parts_;
    std::vector<int> pictures_;
    int frame_ = 1;
};

}  // namespace art
