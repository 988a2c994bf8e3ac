// The reveal's second scene: the chest rattles and bursts open, and a card rises whose colour tells how good
// the item is. Some cards break, and show a better one.
#pragma once

#include "shop/gacha/reveal_order.h"
#include "shop/gacha/reveal_stage.h"

struct CardWords {
    std::string onFalseCard, onTrueCard;  // sounds of the mascot's voice
};

void openChest(const Ref<Group>& layer, const Ref<RevealStage>& stage, RevealCard card,
               const CardWords& words, std::function<void()> onEnd);

// Rays behind what stands over the chest, until the stage goes.
void addCardLight(const Ref<RevealStage>& stage, double atY);
