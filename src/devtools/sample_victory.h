// A won fight that never was: everything that the victory screen can show, at once.
#pragma once

#include "battle/flow/victory_screen.h"

Victory sampleVictory();
