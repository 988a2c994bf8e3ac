// BattleWatcher: what a fight tells whoever shows it, writes it down or counts it. Every call comes inside
// the step that it is about; a watcher reads the fight, it never changes it.
#pragma once

#include "battle/actor.h"

#include <string_view>

// What a number over a fighter tells: a blow against a strong or a weak side, or his gauge.
enum class NumberKind { plain, strong, weak, EN };
// What flashes up around him.
enum class EffectKind { heal, skill, damage, disabled };

class BattleWatcher {
public:
    struct Hit {
        Actor &by, &who;
        double damage;
        bool critical;
        NumberKind kind;  // as the attributes make it
        bool killed;
        BlowType type;
        int atb;  // the attribute that he struck with
    };

    virtual ~BattleWatcher() = default;

    virtual void onWave(int /*wave*/) {}  // everybody stands at his place
    virtual void onStep() {}              // after each whole step
    virtual void onAction(Actor&, std::string_view /*motion*/) {}
    // A motion has come to a number of its skill script.
    virtual void onScript(Actor&, std::string_view /*script*/, int /*number*/) {}
    virtual void onAttack(Actor& /*by*/, const std::vector<Actor*>& /*targets*/, double /*power*/, BlowType,
                          int /*atb*/) {}
    virtual void onHit(const Hit&) {}
    virtual void onMiss(Actor& /*by*/, Actor& /*who*/, bool /*dodged*/) {}
    virtual void onBarrier(Actor& /*by*/, Actor& /*who*/, double /*absorbed*/) {}
    virtual void onPush(Actor&, double /*power*/) {}
    virtual void onFlinch(Actor&, bool /*light*/) {}
    virtual void onStatus(Actor&, const StatusEntry&) {}
    virtual void onStatusEnd(Actor&, const StatusEntry&) {}
    virtual void onHp(Actor&, double /*change*/) {}  // but for the small bites of damage over time
    virtual void onGauge(Actor&, double /*change*/) {}
    virtual void onReady(Actor&) {}  // his special can be called
    virtual void onSpecial(Actor&) {}
    virtual void onSpecialEnd(Actor&) {}
    virtual void onDeath(Actor&, bool /*silent*/) {}
    virtual void onRevival(Actor& /*fallen*/, Actor& /*who stands in his place*/) {}
    virtual void onNumber(Actor&, double /*amount*/, NumberKind, bool /*critical*/) {}
    virtual void onEffect(Actor&, EffectKind) {}
    virtual void onDrop(Actor&, const std::vector<int>& /*items*/, double /*gold*/) {}
    virtual void onPicture(StagePicture&) {}   // put on the stage
    virtual void onSound(std::string_view) {}  // "common/slash"
    virtual void onVoice(Actor&, std::string_view /*key*/, int /*clip, from 0*/) {}
    virtual void onArrow() {}  // the way to the next wave is free
    virtual void onContinueOffer() {}
    virtual void onWaveWon() {}
    virtual void onEnd() {}
};
