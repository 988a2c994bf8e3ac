// What all scenes measure with. Times are processor time of the game's thread.
#pragma once

#include "engine/engine.h"

#include <functional>
#include <string>
#include <vector>

double threadMs();
// One whole frame, and time for the server if it is asked; how long the player has waited for the frame.
double stopForFrame(Engine& engine);
// The median of several runs of `work`.
double typical(int runs, const std::function<void()>& work);
void print(const std::string& name, double value, const char* unit);
// NAME and NAME-worst: the median and the worst of 600 whole frames with their pixels. `play` comes before
// each.
void printFrames(const std::string& name, Engine& engine, const std::function<void()>& play = {});

// Of this run, gone with it.
const std::filesystem::path& scratchFolder();
// An engine on the pictures, sounds and motions of the build.
Engine::Options withAssets();
// Runs this program once more with that order for itself, until it ends.
void runAlone(std::vector<std::string> order);
