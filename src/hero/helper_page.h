// The page before the party's: whom of the other players' heroes does the player take along?
#pragma once

#include "ui/main_screen.h"

#include <functional>

// `friends`: their records (windows/friend_row.h). `onChosen` hears the record with the helper's equipment
// and strength, or nothing when the player goes without one.
void showHelperPage(MainScreen& screen, const Ref<Group>& page, std::vector<Value> friends,
                    std::function<void(const Value& helper)> onChosen);
