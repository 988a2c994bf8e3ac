/*
 * Puts a draw in the order of its showing and chooses the card colours for it.
 */
#include "shop/gacha/reveal_order.h"

#include <algorithm>

std::vector<DrawnItem> revealOrder(std::vector<DrawnItem> drawn) {
    auto best = std::ranges::max_element(drawn, {}, &DrawnItem::grade);
    // Of equals the first is taken: grades 3, 5, 2, 5 become 5, 3, 2, 5.
    if (best != drawn.end()) std::rotate(drawn.begin(), best, best + 1);
    return drawn;
}

RevealCard RevealCard::of(const std::vector<DrawnItem>& order, std::size_t index, bool coin) {
    constexpr int poor = 2, fair = 3, good = 4, best = 6;
    int color = std::clamp(order[index].grade, poor, best);
    // Grade 4 in front breaks regardless of the coin, 5 and 6 by the coin, lower ones not at all.
    bool breaks = index == 0 && (color == good || (color > good && coin));
    if (!breaks) return {color, color};
    bool hasPoor = std::ranges::any_of(order, [](const DrawnItem& item) { return item.grade <= poor; });
    return {color, hasPoor ? poor : fair};
}
