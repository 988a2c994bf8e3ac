// The reveal's third scene: the item itself, under one star for each point of its grade.
#pragma once

#include "shop/gacha/reveal_order.h"
#include "shop/gacha/reveal_stage.h"

// `isQuick`: the player has cut the chest's opening short. `onShown` comes when the item is in its place.
void showPrize(const Ref<RevealStage>& stage, const DrawnItem& item, bool isQuick,
               std::function<void()> onShown);
