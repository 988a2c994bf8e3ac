// Pages of the game that the player reads in the system's browser.
#pragma once

void supportFunc();  // help, which knows who asks
void creditFunc();   // who made the game
