// How far the player has come in the first-play tutorial: a number that only rises, and the marks "[...]" of
// guides that were shown. The server keeps both.
#pragma once

#include "shell/services.h"

// With `save` the server hears of it. `onDone` comes at once when there was nothing to raise, else with the
// server's reply to the save, for which the player may ask again and again.
void setPlayerStory(int story, bool save = false, std::function<void()> onDone = {});

// An empty string takes the whole text: that is how the server's marks are loaded.
void setPlayerFlags(const std::string& flag, bool save = false);
bool checkPlayerFlags(const std::string& flag);

// Whether the tutorial is over.
bool tutorialEndCheck();
// To the screen that is due, unless the caller only asks what shall be seen (windows/tutorial_road.h).
Services::TutorialShows checkTutorial(bool onlyAsk = false);
