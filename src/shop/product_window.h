// The window of one product: what it is, how many the player has, what it costs, and the button that buys it.
#pragma once

#include "engine/display.h"
#include "shop/shop_page.h"

// The holder is emptied when the window closes.
void openProductWindow(const Ref<Group>& holder, const ShopPage& shop, const Product& product,
                       std::function<void()> onBuy);
