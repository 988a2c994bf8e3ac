// Draws the frames of a motion side by side and judges it by numbers: what an animator looks at.
#pragma once

#include "art/motion/tables.h"

namespace art {

// who: "10001", or several, "10001,10003", below each other. weapon: a kind ("blade"), an item ("20401") or
// "-". Writes OUT/strip/WHO-WEAPON-MOTION.png, and -path.png for motions that strike.
void drawStrip(const MotionTables& tables, const std::filesystem::path& out, const std::string& who,
               const std::string& weapon, const std::string& motion, const std::vector<int>& frames);

}  // namespace art
