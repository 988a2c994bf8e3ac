// Crusade: what other scripts need to know of the player's run; main_crusade.php has the rest.
#pragma once

#include "localserver/call.h"

namespace localserver {

// The health and gauge that earlier fights of the run have left to a fighter.
void addCrusadeCondition(Call& call, int owner, Value& sheet);

// Back in town another stage can be chosen: after the last chest, and on a new day also before that, so that
// nobody is held by one that is too hard for him. A chest that he has won still waits for him.
void leaveCrusade(Call& call);

}  // namespace localserver
