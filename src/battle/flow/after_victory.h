// What follows a victory once its screen stands: new heroes find their place, and the helper may be kept as
// a friend.
#pragma once

#include "engine/life.h"
#include "engine/value.h"

#include <functional>

// Takes over who and what has joined with the clear, and tells of the travelling merchant. `fillsParty`: new
// heroes take the party's empty places.
void welcome(const Value& clearReply, const Owner& visit, bool fillsParty);

// Asks about a helper whom the player doesn't follow yet; `then` comes at once when there is nothing to ask.
void askToFollow(const Value& helper, const Owner& visit, std::function<void()> then);
