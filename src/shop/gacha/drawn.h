// What a draw brought: from the server's reply into the tables of this device, and on to the reveal.
#pragma once

#include "engine/value.h"

// Takes equipment and items over into the local tables.
void keepDrawn(const Value& reply);

// What the reveal is told: `getItem`, `getItemNew` and `getItemPresent`.
Value revealPost(const Value& reply);
