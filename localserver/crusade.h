// Crusade: what other scripts need to know of the player's run; main_crusade.php has the rest.
#pragma once

#include "localserver/call.h"

namespace localserver {

// The health and gauge that earlier fights of the run have left to a fighter.
void addCrusadeCondition(Call& call, int owner, Value& sheet);

// Back in town after the last chest: the next stage can be chosen.
void leaveClearedCrusade(Call& call);

}  // namespace localserver
