// What good customers of the gem shop enjoy: a word to the player, and the pages of all fifteen levels.
#pragma once

#include <string>

class View;

void makeVipSales(View& view, const std::string& message, int level);
