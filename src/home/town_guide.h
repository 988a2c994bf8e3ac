// The first visit to the town: a friend shows the player around, with a tap for each line.
#pragma once

// The mark that he has seen it to its end is kept; then the town opens anew.
void showTownGuide();
