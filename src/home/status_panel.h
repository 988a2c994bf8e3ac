// StatusPanel: who the player is, at the upper left of the home: his face, name and level, and how far the
// next one is. A tap on the face does what the screen wants, if anything.
#pragma once

#include "engine/display.h"

#include <functional>

class StatusPanel {
public:
    StatusPanel(const Ref<Group>& page, std::function<void()> onAvatar);

    // Anew, from the player's present state.
    void show();
    // Gathered towards the next level; never more than that asks.
    void updateExpGage(double exp, bool animate = true);

private:
    void addExp();

    Ref<Group> page_, panel_;
    std::function<void()> onAvatar_;
    Ref<Image> bar_;
    Ref<Text> exp_;
};
