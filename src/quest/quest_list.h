// A list of special quests, or of the difficulties of one: with their cost, their stars, and how long they
// are open or closed.
#pragma once

#include "engine/display.h"

#include <functional>

class View;

// Members stand in the order in which they must be named.
struct QuestListOptions {
    double x = 0;  // moves the rows sideways from their place at the right edge
    double top = 96, height = 320;
    std::optional<Value> listDatas = {};  // the rows as the server sends them, listed or under any keys
    std::string db = {};                  // else who has them: "ordealMasters" or "mainCampaign"
    std::string title = {};               // on a plate beneath the header
    std::function<void()> backFunc = {};  // gives the list a way back; it closes first
    std::string autoPush = {};            // the `id` of a row that is chosen at once
};

struct QuestChoice {
    int index = 0;          // from 1
    Value selectData = {};  // the row, filled up with what it left out
};

// The caller puts the list into its page; there is only one at a time. `onBuilt` comes when its rows are
// there. `onSelect` hears of the row that was tapped, unless that has only something to say (`messe`).
Ref<Group> makeCampainListWindow(View& view, QuestListOptions options,
                                 std::function<void(const QuestChoice&)> onSelect,
                                 std::function<void()> onBuilt = {});

// The plate beneath the header with the words on it.
Ref<Text> addQuestTitle(const Ref<Group>& page, const std::string& words);
