// The screen after a lost fight: two pieces of advice, and the ways on.
#pragma once

#include "engine/display.h"

#include <functional>

struct DefeatScreen {
    std::function<void()> leave;
    std::function<void()> repeat = {};  // missing: the stage can't be fought again at once
};
void showDefeatScreen(const Ref<Group>& layer, DefeatScreen actions);
