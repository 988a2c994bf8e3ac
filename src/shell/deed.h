// Deed: the lock of what costs or gives something. Only one such deed runs at a time: whoever begins it holds
// it, hands it on to whatever waits for the answer, and it ends when the last of them lets go. So no way out
// can forget it, and a late answer opens nobody else's.
#pragma once

#include "engine/life.h"

using Deed = std::shared_ptr<const void>;

// Nothing while another one runs. With `visit` it holds up nothing on the next screen, whoever still waits.
Deed beginDeed(Owner visit = nobody);
bool isDeedUnderWay();
// At the title, where nobody hears of an answer to the player before.
void forgetDeed();
