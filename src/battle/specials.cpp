// Specials. One that stops the fight lets nobody else act until it is over.
#include "battle/fight.h"
#include "chara/motion_names.h"

// A type other than 'm' or 'p' is never intercepted here.
bool Fight::isIntercepted(const Actor& actor, BlowType type) {
    return (type == 'm' && checkAbn(actor, Status::magicIntercept)) ||
           (type == 'p' && checkAbn(actor, Status::physicsIntercept));
}

// Whether he has that skill, 1 being his special, and nothing holds him back from it.
bool Fight::canCast(const Actor& actor, int skill) {
    // Skills count from 1, the table from 0; a type of 0 means that he has no such skill.
    BlowType type = actor.sheet.skills[std::size_t(skill - 1)].type;
    return type && !isIntercepted(actor, type) && !checkAbn(actor, Status::skillIntercept);
}

bool Fight::stopsTheFight(const Actor& caster) const {
    return caster.type == Side::player || plan.enemySpecialStaging;
}

// One that others must wait for.
bool Fight::isSpecialRunning() const {
    return std::ranges::any_of(runningSpecials, [&](const Actor* caster) { return stopsTheFight(*caster); });
}

bool Fight::canActivate(const Actor& actor) const {
    bool isReady = actor.special && actor.specialFlag && actor.energy >= MAX_ENERGY && canCast(actor, 1);
    // Both are asked, because endPresentation takes him off the list while his motion still plays.
    bool isBusyWithIt = std::ranges::find(runningSpecials, &actor) != runningSpecials.end() ||
                        actor.motion->name() == MotionName::special;
    return isRunning() && !isArrowShown && !walkOut && actor.aliveFlag && actor.hp > 0 && isReady &&
           !isBusyWithIt && !checkAbn(actor, Status::stop);
}

bool Fight::activateSpecial(Actor& actor) {
    if (!canActivate(actor)) return false;
    actor.actionMotion = true;
    // Emptied before others are called to follow, so that the calls back into this method cannot
    // start him again.
    actor.energy = 0;
    actor.specialFlag = false;
    // Has to come before he joins the list, or his own special would count as running and the
    // fight would not pause.
    if (stopsTheFight(actor) && !isSpecialRunning()) pauseAll();
    runningSpecials.push_back(&actor);
    se("common/askill");
    changeMotion(actor, MotionName::special, [this, &actor] {
        specialEndFunc(actor);
        changeMotion(actor, MotionName::idle);
    });
    tell([&](BattleWatcher& watcher) { watcher.onSpecial(actor); });

    if (autoFlag) followWithSpecials(Side::player);
    if (actor.type == Side::enemy || plan.enemySpecialStaging) followWithSpecials(Side::enemy);
    return true;
}

void Fight::followWithSpecials(Side side) {
    auto others = sideList(side);
    // Each one started may call the others in turn; this ends because a started one has lost his
    // specialFlag.
    for (Actor* other : others)
        if (other->specialFlag && !other->actionMotion) activateSpecial(*other);
}

void Fight::specialEndFunc(Actor& actor) {
    actor.actionMotion = false;
    // The watchers hear of the end only if he was still listed, so a second call does not report
    // it twice.
    if (std::erase(runningSpecials, &actor))
        tell([&](BattleWatcher& watcher) { watcher.onSpecialEnd(actor); });
    // The fight stays paused until the last special that stops it is over.
    if (isSpecialRunning()) return;
    runningSpecials.clear();
    resumeAll();
}

void Fight::endRunningSpecial(Actor& actor) {
    // For anyone not listed, specialEndFunc would still clear his actionMotion and could resume
    // the fight.
    if (std::ranges::find(runningSpecials, &actor) != runningSpecials.end()) specialEndFunc(actor);
}

void Fight::pauseAll() {
    tweens.hold(true);
    for (StageObject* object : mainGroup)
        object->motionPlayFlag = false;
}

void Fight::resumeAll() {
    tweens.hold(false);
    for (StageObject* object : mainGroup) {
        const Actor* actor = asActor(object);
        // Actors under a stop stay still when the fight goes on; everything else moves again.
        object->motionPlayFlag = !actor || !checkAbn(*actor, Status::stop);
    }
}
