// Skips fights that the player has mastered: each costs a ticket, and the server says what it would have
// brought.
#pragma once

#include <functional>

class View;

// `onDone` hears how many tickets are left, once the player has closed the result.
void runSkipCamp(View& view, int stage, int tickets, std::function<void(int newQty)> onDone);
