// Unlock toasts: "a hero has joined", "the gacha is open". They slide in at the upper left, one row below the
// other, and stay on screen when the view changes.
#pragma once

#include <functional>
#include <string>

// "rareshop", "gacha", "arena", "trial", "eqimp", "timerift", "crusade", "tutorial", "subQuest", "hardmode",
// "hardmode_<chapter>_<quest>" or "newhero_<number>". Any other kind shows nothing and never calls `onEnd`.
void makeRareShopView(const std::string& kind, std::function<void()> onEnd = {});
