// Pages of screens to which others lead: the `phase` of a post. Links of the server name them by the same
// numbers.
#pragma once

#include "engine/value.h"

// Of the quest hub, `mode_adventure`.
namespace HubPage {
inline constexpr int choice = 10, quests = 30, levels = 40, detail = 50;
}
// Of `mode_crusade`, which begins with its stages.
namespace CrusadePage {
inline constexpr int map = 10;
}

inline Value toPage(int phase) { return Value::object({{"phase", phase}}); }
// The hub as a party of several players finds it.
inline Value toQuestsTogether() { return Value::object({{"phase", HubPage::quests}, {"multi", true}}); }
