// Goods: something that the game gives, be it a present, a reward or a day's bonus. All of them name and show
// it alike.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <string>

struct Goods {
    std::string type;  // "stamina", "money", "gem", "gemfree", "exp", "vip"; anything else is the item `no`
    int no = 0;
    double qty = 0;

    // Rewards call their kind `t`, presents `type`.
    static Goods of(const Value& entry);
    bool isCurrency() const;
    // "???" for what is given unidentified, and for what nobody knows.
    std::string name() const;
};

// Its picture, as wide as asked; that of an item with the number of pieces, if one is given.
Ref<DisplayObject> addGoodsIcon(const Ref<Group>& parent, const Goods& goods, double x, double y,
                                double width, std::optional<double> pieces = {});
