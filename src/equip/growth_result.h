// What a step of growth changes, or has changed: the piece before and after, and its values line by line.
#pragma once

#include "server/possessions.h"
#include "ui/popup.h"

struct GrowthResult {
    Equip before, after;
    bool zeroView = true;     // also values that are 0 afterwards
    bool equalView = true;    // also values that did not grow
    std::string bgType = {};  // smoke behind the pieces: "evo", "mix" or "lv"; else a plain band
    double addHeight = 0;     // room for what a caller adds at the foot
};

// Lies in a group of its own over the layer. `onClose` comes once.
Ref<Popup> makeStrengtheningResultWindow(const Ref<Group>& layer, const std::string& title,
                                         const GrowthResult& result, std::function<void()> onClose);
