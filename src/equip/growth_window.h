// What the windows over the page of a piece have in common: once they have gone, they tell whether they have
// changed it.
#pragma once

#include "ui/main_screen.h"

class GrowthWindow {
protected:
    explicit GrowthWindow(MainScreen& screen) : screen_(screen) {}

    // An empty window in the place of the one before.
    void begin(std::function<void(bool hasChanged)> onClose);
    void close();

    MainScreen& screen_;
    Ref<Group> all_;
    bool hasChanged_ = false;

private:
    std::function<void(bool)> onClose_;
};
