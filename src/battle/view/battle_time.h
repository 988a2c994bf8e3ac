// BattleTime: the pace of what is merely seen of a fight. Its tweens follow the speed of the fight, and those
// that run stand still while it is paused or held by a special.
#pragma once

#include "engine/display.h"
#include "engine/tween.h"

class BattleTime {
public:
    static constexpr const char* tag = "battle";

    double speed = 1;

    // A tween without a tag of its own is held with the fight.
    void tr(const Ref<DisplayObject>& object, Tween tween) const {
        tween.time /= speed;
        tween.delay /= speed;
        if (tween.tag.empty()) tween.tag = tag;
        tweenTo(object, std::move(tween));
    }
    static void hold() { pauseTweens(tag); }
    static void goOn() { resumeTweens(tag); }
};
