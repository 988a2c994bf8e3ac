// Replays: fights against other players' parties, kept so that both sides can watch them.
#pragma once

#include "localserver/call.h"

namespace localserver {

// Keeps the fight that this reply starts and names it there.
void addReplay(Call& call, int opponent, Value& startReply);
// What the fighters' client has to say about his newest replay: his draws, and who has won.
void finishReplay(Call& call, bool isWon);

}  // namespace localserver
