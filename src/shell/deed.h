// Deed: the lock of what changes a player's possessions. One such deed runs at a time: whoever begins it
// holds it, hands it on to whatever waits for the answer, and it ends when the last of them lets go. So no
// way out can forget it, and a late answer opens nobody else's. On the next screen it holds up nothing any
// more.
#pragma once

#include "engine/life.h"

using Deed = std::shared_ptr<const void>;

// Nothing while another one runs.
Deed beginDeed(Owner visit);
bool isDeedUnderWay();
