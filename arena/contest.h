// One drawn fight from its first step to its last, with a player who calls specials and walks on.
#pragma once

#include "arena/referee.h"
#include "localserver/content.h"

// What did not hold, or nothing. With `twice` the same fight runs beside itself, and the first step at which
// both differ is a fault.
std::string contest(const localserver::Content& content, std::uint64_t seed, Census* census, bool twice);
