// The five stages of the crusade as plates on the land outside the town.
#pragma once

#include "coop/crusade/crusade_run.h"
#include "engine/display.h"

#include <functional>

struct StageChoice {
    // Locked ones can be chosen too: the server has the last word.
    std::function<void(int map, const std::string& name)> onChoose;
    std::function<void(int map)> onDrops;
};
// `stages` by number: {name, power, pos}.
void showStageChoice(const Ref<Group>& page, const CrusadeState& state, const Value& stages,
                     const StageChoice& choice);
