// The player's crusade as the server tells it: the stage, how far he has come, who waits at each node, and
// what the fights have left of everybody. It is read anew after every change.
#pragma once

#include "engine/value.h"

#include <string>
#include <vector>

struct CrusadeState {
    int map = 0;  // the stage in progress; 0: none
    int no = 1;   // the current node; behind the last one when the stage is cleared
    int lastNo = 0;
    int bestMap = 1, lastMap = 5;  // the highest open stage; behind the last one when all are cleared
    int chance = 0;                // free retries left
    double gem = 0;                // what others cost

    static CrusadeState of(const Value& state);
    bool isCleared() const { return no > lastNo; }
};

struct CrusadeNode {
    int place = 0;     // from 1
    std::string type;  // "enemy", "boss", "treasure"
    std::string picture;
    bool isOpen = false;  // can still be fought or claimed
    Value data;           // who waits there
};

struct CrusadeRun {
    CrusadeState state;
    std::vector<CrusadeNode> nodes;
    Value heroes;  // by number: what is left of the player's own
    std::string clearText;

    static CrusadeRun of(const Value& reply);
    const CrusadeNode* current() const;  // none in a cleared stage
};
