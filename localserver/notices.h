// Notices: what the town tells its players (content/news.json). One with a `day` comes on a player's day of
// that number, so that there is something new to read after weeks, too.
#pragma once

#include "localserver/call.h"

namespace localserver {

// A list of those that this player can read by now, the newest first.
Value noticesFor(Call& call);

}  // namespace localserver
