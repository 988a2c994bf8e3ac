// A place on the campaign's map, as the server tells of it.
#pragma once

#include "engine/geometry.h"
#include "engine/value.h"

struct MapNode {
    int no = 0;
    int screen = 1;  // of the chapter, from 1
    Point at;        // from the first screen's upper left corner
    std::string picture, name;
    bool isSingle = false;  // one stage and no list; its number is the stage's
    bool isSpent = false;   // that stage is done for now
    bool isOpen = false, isHard = false;
    std::string speaker, tip;  // beside the list of stages
    Value record;              // as it came, for the party's screen

    static MapNode of(const Value& record);
};
