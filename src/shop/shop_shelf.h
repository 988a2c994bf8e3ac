// The shelf of a shop: two columns of goods with their prices, which scroll.
#pragma once

#include "engine/display.h"
#include "shop/shop_page.h"

// `onPick` hears which one was tapped; what is sold out can't be.
void addShelf(const Ref<Group>& page, const ShopPage& shop, bool slidesIn,
              std::function<void(const Product&)> onPick);

// The icon of a price and its amount behind it, around the given place.
void addPrice(const Ref<Group>& parent, const std::string& icon, const std::string& amount, double x,
              double y, double iconHeight, double size, double most);
