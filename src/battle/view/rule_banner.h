// The strip that tells a stage's rule when its fight begins: "物理攻撃無効".
#pragma once

#include "battle/view/battle_time.h"

void showRuleBanner(const Ref<Group>& layer, int rule, const BattleTime& time);
