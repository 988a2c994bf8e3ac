// A list of special quests, or of the difficulties of one: with their cost, their stars, and how long they
// are open or closed.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <functional>

struct QuestListPlace {
    double top = 120, height = 295;
};
// `rows` as the server sends them. `onSelect` hears the chosen row, unless it has only something to say
// (`messe`).
Ref<Group> makeCampainListWindow(const Ref<Group>& parent, const std::vector<Value>& rows,
                                 std::function<void(const Value& row)> onSelect, QuestListPlace place = {});
