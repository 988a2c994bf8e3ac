// What happens between the poses of a motion: how values travel, how feet step and run, how cloth follows.
// All answers are frame by frame, the first for frame 1.
#pragma once

#include "art/motion/pose_book.h"

namespace art {

// The stance of every frame, with the temper that is added to each pose.
std::vector<Stance> stancesOverTime(const MotionText& motion, const PoseBook& book, const Rig& rig);

// Takes corners out of a row of values; a loop's last value is its first.
void smooth(std::vector<double>& values, bool loops, int times);

}  // namespace art
