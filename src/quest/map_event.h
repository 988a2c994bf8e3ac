// Events of the map: what the server lets happen there by itself. Places open, the figure walks, a story is
// told, a fight begins.
#pragma once

#include "quest/chapter_map.h"
#include "ui/main_screen.h"

struct MapEvent {
    int no = 0, id = 0;
    int node = 0;  // whose tap begins it; 0: it begins when the map is shown
    std::vector<Value> steps;

    // Nothing when the record is none for this chapter.
    static std::optional<MapEvent> of(const Value& record, int chapter);
};

// Holds the player's fingers until it is over. `tap`: a place is to be tapped, and once more when the map has
// been drawn anew; `onEnd` comes unless a fight begins or the player is sent home.
void runMapEvent(MainScreen& screen, ChapterMap& map, MapEvent event, std::function<void(int node)> tap,
                 std::function<void()> onEnd);
