// Asks whether the party shall be healed and begin its stage anew, for nothing or for gems.
#pragma once

#include "coop/crusade/crusade_run.h"
#include "ui/main_screen.h"

void askToRetry(MainScreen& screen, const CrusadeState& state);
