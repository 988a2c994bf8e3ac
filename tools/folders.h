// Where tests, `play`, `arena` and `bench` find the files of this checkout and of its build.
#pragma once

#include <filesystem>

std::filesystem::path projectFolder();
std::filesystem::path contentFolder();  // of the local server
std::filesystem::path outputFolder();   // app/ for the game, downloads/ for its server
