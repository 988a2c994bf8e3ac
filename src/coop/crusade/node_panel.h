// Who waits at the current node of the crusade, how they are, and the button that leads to the fight or opens
// the chest.
#pragma once

#include "coop/crusade/crusade_run.h"
#include "ui/main_screen.h"

// Nothing in a cleared stage. `onChest`: the player has touched the treasure.
void showNodePanel(MainScreen& screen, const Ref<Group>& page, const CrusadeRun& run,
                   std::function<void()> onChest);
