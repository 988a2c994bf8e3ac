// The page before the party's: whom of the other players' heroes does the player take along?
#pragma once

#include "ui/main_screen.h"

#include <functional>

struct HelperPage {
    std::vector<Value> friends;  // their records (windows/friend_row.h)
    // The record with the helper's equipment and strength, or nothing when the player goes without one.
    std::function<void(const Value& helper)> onChosen;
    std::function<void(const Value& helper)> onLook;  // he is held: who is he?
};
void showHelperPage(MainScreen& screen, const Ref<Group>& page, HelperPage choice);
