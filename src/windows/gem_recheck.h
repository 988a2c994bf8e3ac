// Gems that were paid for and never arrived, because the program ended in the middle of a purchase.
#pragma once

// Asks the server to credit them, and tells the player how many came.
void ipaRecheck();
