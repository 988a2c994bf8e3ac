/*
 * Decides before a step which specials to call. play sends the party on, then asks isRightSecond
 * about each living hero whose special is ready. The answer rests on the flags of Hand and the
 * present state of the battle; nothing is remembered between calls.
 */
#include "arena/hand.h"

#include "battle/skills/preparation.h"
#include "chara/motion_names.h"

namespace {

bool canHeal(const Actor& hero) { return hero.sheet.figure.kind.weaponType == "rod"; }

bool isBadlyHurt(const Actor* hero) {
    constexpr double badly = 0.5;
    return hero->aliveFlag && hero->hp < badly * hero->sheet.maxhp;
}

// He stands before somebody whom he can strike.
bool isInReach(const Actor& hero) {
    const Actor* foe = hero.attackTarget;
    // Sideways, three tenths of the foe's width come off the distance: a foe 40 wide and 40 away
    // counts as 28 away, which a reach of 30 covers. Up and down nothing comes off.
    return foe && foe->aliveFlag && hero.motion->name() == MotionName::idle && !hero.startXpos &&
           std::abs(foe->x - hero.x) - 0.3 * foe->sizeWidth <= hero.range * hero.rangeAX &&
           std::abs(foe->y - hero.y) <= hero.range * hero.rangeAY;
}

bool isPreparingFoe(StageObject* object) {
    const Actor* actor = asActor(object);
    return actor && actor->type == Side::enemy && actor->aliveFlag && isPreparing(*actor);
}

// So that he himself need not wait.
bool isAnotherReady(const Battle& battle, const Actor& hero) {
    return std::ranges::any_of(battle.party(), [&](const Actor* other) {
        return other != &hero && other->aliveFlag && other->specialFlag && !canHeal(*other);
    });
}

}  // namespace

bool Hand::isRightSecond(const Battle& battle, const Actor& hero) const {
    // For those who don't heal, watching overrides saving. Without a preparing foe a hero strikes
    // only if another is ready too, so one special stays in hand.
    if (isWatching && !canHeal(hero)) {
        bool isNow = std::ranges::any_of(battle.stage(), isPreparingFoe);
        return isInReach(hero) && (isNow ? !battle.isSpecialRunning() : isAnotherReady(battle, hero));
    }
    if (canHeal(hero)) return !isWaiting || std::ranges::any_of(battle.party(), isBadlyHurt);
    return isInReach(hero) && (!isSaving || battle.wave() == battle.waveCount());
}

void Hand::play(Battle& battle) const {
    battle.moveOn();
    if (!battle.isRunning()) return;
    for (Actor* hero : battle.party())
        if (hero->specialFlag && hero->aliveFlag && isRightSecond(battle, *hero)) battle.callSpecial(*hero);
}
