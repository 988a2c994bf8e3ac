// How far the player has come in the first-play tutorial: a number that only rises, and the
// marks "[...]" of guides that were shown. The server keeps both.
#pragma once

#include "shell/services.h"

// The steps of the tutorial, as `game.PLAYERSTORY` counts them. Each begins when the one before is done.
namespace StoryStep {
inline constexpr int opening = 0, firstFight = 1000, firstFightSeen = 1100, firstFightTold = 1200;
inline constexpr int secondFight = 1300, map = 1400, firstGacha = 1500;
inline constexpr int weapon = 1600, weaponOn = 1700;          // he has one, and wears it
inline constexpr int promotion = 1800, promotionDone = 1900;  // of that weapon
inline constexpr int name = 2000, named = 2100;               // of the party
inline constexpr int secondGacha = 2200, lastDownload = 7777, over = 10000;
}  // namespace StoryStep

// With `save` the server hears of it. `onDone` comes at once when there was nothing to raise, else with the
// server's reply to the save, for which the player may ask again and again.
void setPlayerStory(int story, bool save = false, std::function<void()> onDone = {});

// As long as there are no marks, the text is taken as it is.
void setPlayerFlags(const std::string& flag, bool save = false);
// Takes over what the server knows. Marks that are still on their way to it stay.
void renewPlayerFlags(const std::string& flags);
bool checkPlayerFlags(const std::string& flag);

// Whether the tutorial is over.
bool tutorialEndCheck();
// To the screen that is due, unless the caller only asks what shall be seen (windows/guide/tutorial_road.h).
Services::TutorialShows checkTutorial(bool onlyAsk = false);
