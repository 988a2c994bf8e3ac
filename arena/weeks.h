// Weeks: how the days of keen players go, who sit down three times a day and play until their stamina is
// gone: the campaign, then special quests and the crusade.
#pragma once

// Prints a line for each day, the mean of these players, with words for what they run out of: things to do,
// stamina, gold or hope.
void printWeeks(unsigned firstPlayer, unsigned lastPlayer);
