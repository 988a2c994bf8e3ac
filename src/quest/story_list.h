// The stories of a place, to be seen again.
#pragma once

#include "quest/stage_list.h"

struct ToldStory {
    int scene = 0, stage = 0;
    std::string timing;  // "wave1Begin", "battleEnd"
};
// Stories of stages that the player has cleared.
std::vector<ToldStory> storiesOf(int node, const std::vector<StageRow>& stages);
void openStoryList(MainScreen& screen, const Ref<Group>& layer, std::vector<ToldStory> stories);
