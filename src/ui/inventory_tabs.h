// A row of three tab buttons, one of them lit, as above the lists of heroes, equipment and items.
#pragma once

#include "engine/display.h"

#include <array>
#include <functional>
#include <string>

struct InventoryTabsStyle {
    std::optional<double> x = {}, y = {};  // of the middle tab; else below the header
    std::optional<int> selected = {};      // lit at first; without it all are
};

// `onTab` hears which tab was pressed, the first is 0.
Ref<Group> setInventoryTabs(const Ref<Group>& parent, const std::array<std::string, 3>& labels,
                            std::function<void(int tab)> onTab, InventoryTabsStyle style = {});
