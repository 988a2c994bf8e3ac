// The quest's detail: what it costs, who waits there and what may be found. The map opens it for a stage, the
// quest hub for a special quest; the party's screen shows its head alone.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <functional>
#include <string>

class View;

// Members stand in the order in which they must be named.
struct QuestDetailStyle {
    bool simple = false;      // only the head: no lists and no start
    bool isSpecial = false;   // a special quest; else a stage of the campaign, which has a start button
    bool background = true;   // dims what lies behind
    bool skip = true;         // offers to skip a stage that was mastered
    std::string roomNo = {};  // of a shared fight, in place of the description
    bool isHost = false;      // may invite others
    std::function<void()> endFunc = {};   // the window was closed by its back button
    std::function<void()> backFunc = {};  // gives it that button; comes after `endFunc`
};

// The picture of the points that a special quest brings; the common one for 0.
std::string pointsIcon(int quest);

// `quest` is the record itself when it has `notLoad`; else its `no` (a special quest also has `type` and
// `difficulty`), and the server is asked. Only one such window is open at a time. `onShown` comes when its
// content has opened.
Ref<Group> makeCampainDetailWindow(View& view, const Value& quest, QuestDetailStyle style = {},
                                   std::function<void()> onShown = {});
