// How Engine hands keys and system events on. Nobody else includes this.
#pragma once

#include "engine/system.h"

namespace events {

bool sendKey(const KeyEvent& event);
void sendSystem(SystemEvent event);
bool isQuitting();
void reset();

}  // namespace events
