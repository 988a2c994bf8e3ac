// A small window about one thing that the player has: what it is, what it does, who wears it. It can be sold
// from here.
#pragma once

#include "ui/main_screen.h"
#include "windows/things/owned.h"

struct ItemInfoStyle {
    std::function<void(int step)> onMove = {};  // 1 for the next thing, -1 for the one before; else no arrows
    std::function<void()> onSold = {};          // without it nothing is sold
    bool animate = true;
};

// The pictures of what it is, without ".png": its kind, its attribute, and that it strikes with magic. `item`
// is its master row.
std::vector<std::string> marksOf(const Value& item);

// Closing empties the holder. Nothing for a number that no item has.
void makeItemInfoWindow(MainScreen& screen, const Ref<Group>& holder, const Owned& thing,
                        ItemInfoStyle style);
// For screens that only tell what a thing is.
void makeItemInfoWindow(const Ref<Group>& holder, const Owned& thing);
