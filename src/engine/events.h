// Hands keys and system events on to the game. Only Engine and Input include this.
#pragma once

#include "engine/system.h"

namespace events {

bool sendKey(const KeyEvent& event);
void sendSystem(SystemEvent event);
bool isQuitting();
void reset();

}  // namespace events
