// The line at the top of the screen by which developers know that players are kept out. A tap shows what they
// see.
#pragma once

#include <string>

// "" takes it away.
void showDeveloperBanner(const std::string& words);
