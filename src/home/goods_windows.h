// The two windows that list goods line by line: what something holds, and what the player just got.
#pragma once

#include "home/goods.h"

#include <functional>
#include <vector>

// Over everything, with a cross to close it.
void makeGoodsPopup(const std::string& title, std::vector<Goods> goods, double height,
                    std::function<void()> onClose = {});

// One at a time: a new one takes the place of the old.
void itemGetWindow(const std::string& title, std::vector<Goods> rewards, std::function<void()> onClose = {});
