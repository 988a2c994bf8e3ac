// The shop of gems, over whatever screen needs them: asks once whether the player is of age, lists the packs,
// and sells one for real money.
#pragma once

#include <functional>

class View;

// `onClose` comes when the player closes the shop, and after a purchase, which without it opens the shop
// anew.
void makeGemChargeView(View& view, std::function<void()> onClose = {});
