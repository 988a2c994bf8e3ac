// The end of the reveal: everything that was drawn, the best on top.
#pragma once

#include "shop/gacha/reveal_order.h"
#include "shop/gacha/reveal_stage.h"

// A tap on a thumbnail tells its item number.
void showSummary(const Ref<RevealStage>& stage, const std::vector<DrawnItem>& items,
                 std::function<void(int no)> onTap);

// Where the thumbnail of the i-th of so many stands on the stage.
Point summaryPlace(std::size_t index, std::size_t count);
