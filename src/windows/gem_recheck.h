// Gems that were paid for and never arrived, because the program ended in the middle of a purchase.
#pragma once

#include <functional>

// Asks the server to credit them, and tells the player how many came. So does `onDone` hear.
void ipaRecheck(std::function<void(double gems)> onDone = {});
