// A fight written down, one event a line, for finding the first step at which two versions differ. Fighters
// are P1, P2 ... and E1, E2 ...; `step` counts the steps of a wave since it began.
#pragma once

#include "arena/plan_file.h"

// Fights it as it stands and hands over every line.
void writeLog(const PlannedFight& fight, const std::function<void(const std::string& line)>& write);
