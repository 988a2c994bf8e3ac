// What the sleepy master of the guild tells at the first visit, on both pages of the crusade.
#pragma once

#include <functional>

// `onEnd`: the party shall go to the first stage.
void showStageGuide(std::function<void()> onEnd);
// Ends the guide for good, and opens the crusade anew.
void showRoadGuide();
// Whether the player has not heard it all yet.
bool isCrusadeNew();
