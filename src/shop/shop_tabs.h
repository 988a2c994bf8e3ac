// The strip of doors over a shop: one to each other shop, the present one in front and shining.
#pragma once

#include "engine/display.h"
#include "shop/shop_page.h"

void addShopTabs(const Ref<Group>& page, const std::vector<ShopTab>& tabs, const std::string& present,
                 std::function<void(const ShopTab&)> onPick);
