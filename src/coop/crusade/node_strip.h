// The road of a stage: its landscape, and on it a row of nodes of which the current one stands in the middle.
// The player can drag it back over those that lie behind him.
#pragma once

#include "coop/crusade/crusade_run.h"
#include "engine/display.h"

void showNodeStrip(const Ref<Group>& page, const CrusadeRun& run);
