// Trails: streaks of light that a blow leaves in the air. A motion only says where it wants one
// ("trail=cut"); where it lies follows from the way of the tip that strikes.
#pragma once

#include "art/motion/pose_book.h"

namespace art {

using Pose = std::vector<Properties>;  // of "base" and each part

// Where a point of a part is, in body units from the feet.
Spot spotOf(const Skeleton& skeleton, const Pose& pose, int part, Spot point);

class Trail {
public:
    // poses: of all frames, the first for frame 1.
    Trail(const Moment& moment, const Tip& tip, const std::vector<Pose>& poses, const Skeleton& skeleton);

    int picture() const { return picture_; }  // number of its set, "effect3_1.png"
    bool isBehind() const { return isBehind_; }
    int firstFrame() const { return frame_; }
    int lastFrame() const { return frame_ + length_; }
    Properties at(int frame) const;

private:
    int picture_, frame_, length_;
    bool isBehind_, spreads_ = false;
    double smallest_ = 0.5;
    Properties place_ = atRest;
};

}  // namespace art
