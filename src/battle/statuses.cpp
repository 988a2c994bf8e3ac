// Statuses: how each kind is given, refused and ended. What they change stands where it acts.
#include "battle/fight.h"
#include "chara/motion_names.h"

namespace {

bool isBarrier(Status status) {
    return status == Status::magicAbsorption || status == Status::physicsAbsorption;
}

}  // namespace

// An entry counts until endStatus takes it out of the list; its remaining time is not looked at.
bool Fight::checkAbn(const Actor& actor, const StatusKey& status) {
    return std::ranges::any_of(actor.abn, [&](const StatusEntry& entry) { return entry.is(status); });
}

// A clear mind for his level shakes things off sooner.
static double mindTime(const Fight& fight, const Actor& actor, double ms) {
    if (fight.skip()) return ms;
    // With INT 400 at level 20 this is (200 - 100) / 500 = 0.2, and 1000 ms become 900. The clamp
    // keeps the result between half the time and one and a half times it, so a dull mind suffers
    // longer.
    double clear = (fight.getCharaParams(actor, Stat::INT) * 0.5 - actor.sheet.lv * 5) / 500;
    return std::ceil(ms * (1 - 0.5 * std::clamp(clear, -1.0, 1.0)));
}

// The strong are on their feet sooner.
static double stunTime(const Fight& fight, const Actor& actor, double ms) {
    if (fight.skip()) return ms;
    // With STR 300 at level 25 this is 0.2, which takes 200 ms off. A weak fighter gets up to a
    // second more, and a stun never falls below 100 ms.
    double strong = (fight.getCharaParams(actor, Stat::STR) - actor.sheet.lv * 8) / 500;
    return std::max(std::ceil(ms - 1000 * std::clamp(strong, -1.0, 1.0)), 100.0);
}

// The way in for giving a status. Kinds with rules of their own go to their own method, which
// decides about repeats itself; the rest share the path below the switch.
void Fight::setAbnormal(Actor& target, const StatusKey& status, const Abnormal& values) {
    if (!target.aliveFlag || target.noDamage || mode > FightMode::running) return;
    switch (status.status) {
        case Status::knockBack:
            return knockBack(target, values);
        case Status::launch:
            return launch(target, values);
        case Status::buff:
            return giveBuff(target, values);
        case Status::stop:
            return stop(target, values);
        case Status::continuedDamage:
            return giveContinuedDamage(target, values);
        case Status::magicAbsorption:
        case Status::physicsAbsorption:
            return giveBarrier(target, status.status, values);
        default:
            break;
    }
    // The first one stays and its time is not renewed. Members are told apart: atbDisabled_1 does
    // not keep out atbDisabled_2.
    if (checkAbn(target, status)) return;
    const StatusKind& kind = kindOf(status.status);
    giveStatus(target, {.key = status,
                        .time = inSteps(kind.isOfMind ? mindTime(*this, target, values.time) : values.time),
                        .sprite = kind.sprite == "=" ? nameOf(status) : std::string(kind.sprite)});
    intercept(target, status.status);
}

// In place of the one that he carries already.
void Fight::giveStatus(Actor& target, StatusEntry entry) {
    if (skip()) entry.sprite.clear();
    auto place =
        std::ranges::find_if(target.abn, [&](const StatusEntry& old) { return old.isSameAs(entry); });
    // Inserting may move the list in memory, so place takes the new position before the watcher is
    // shown the entry.
    if (place == target.abn.end())
        place = target.abn.insert(place, std::move(entry));
    else
        *place = std::move(entry);
    tell([&](BattleWatcher& watcher) { watcher.onStatus(target, *place); });
}

void Fight::knockBack(Actor& target, const Abnormal& values) {
    // noFlinch saves the fighter from the motion and from losing his special, but not from the
    // push below.
    if (!checkAbn(target, Status::noFlinch)) {
        if (target.actionMotion) endRunningSpecial(target);
        target.actionMotion = true;
        changeMotion(target, MotionName::damage);
    }
    double power = checkAtb(target, Attribute::earth) ? values.power / 2 : values.power;
    // A time of 0 means 200 ms. From x = 300 a push of 40 ends at 315, while the watcher is still
    // told 40. No entry is kept, so there is nothing to count down.
    tweens.ownTransSet(
        target, {.time = values.time ? values.time : 200, .x = std::clamp(target.x + power, 5.0, 315.0)});
    tell([&](BattleWatcher& watcher) { watcher.onPush(target, power); });
}

void Fight::launch(Actor& target, const Abnormal& values) {
    if (checkAbn(target, Status::launch) || checkAbn(target, Status::noFlinch)) return;
    double time = values.time ? values.time : 200;
    if (target.actionMotion) endRunningSpecial(target);
    target.actionMotion = true;
    changeMotion(target, MotionName::damage);
    // Half the time up and half down: 200 ms give 100 each way, and the entry below lasts the same
    // 12 steps. The second half starts after this method has returned, so it holds its own copy of
    // time.
    tweens.move(target.imgY, values.power, time / 2,
                [this, &target, time] { tweens.move(target.imgY, 0, time / 2); });
    giveStatus(target, {.key = Status::launch, .time = inSteps(time)});
}

void Fight::giveBuff(Actor& target, const Abnormal& values) {
    // Throws if the caller gave no stat.
    Stat stat = values.stat.value();
    double power = plan.stageRule == StageRule::strongBuffs ? values.power * 10 : values.power;
    bool isHarmful = power < 0 || stat == Stat::maxatkInterval;
    StatusEntry buff = {.stat = stat,
                        .time = inSteps(isHarmful ? mindTime(*this, target, values.time) : values.time),
                        .power = power};
    // While +30 is carried, +20 is refused, but another +30 replaces it and brings its own time,
    // even a shorter one. A buff of the opposite sign is a different one and stands beside it.
    bool isStronger = std::ranges::any_of(target.abn, [&](const StatusEntry& old) {
        return old.isSameAs(buff) && std::abs(old.power) > std::abs(power);
    });
    if (isStronger) return;
    buff.sprite = nameOf(buff);
    giveStatus(target, std::move(buff));
}

void Fight::stop(Actor& target, const Abnormal& values) {
    bool isStun = values.type == StatusType::stun;
    // A second stop is refused, whatever its type, so stops can't be chained to prolong one
    // another.
    if (checkAbn(target, Status::stop) || checkAbn(target, Status::invincible)) return;
    if (isStun && checkAbn(target, Status::noFlinch)) return;
    double time = values.time;
    if (isStun) time = stunTime(*this, target, time);
    if (values.type == StatusType::freeze && !skip() && checkAtb(target, Attribute::fire)) time /= 2;

    endRunningSpecial(target);
    // Freeze and stone hold the picture where it is. endStatus sets motionPlayFlag again, without
    // which the fighter would stay frozen.
    if (isStun || values.type == StatusType::crackGround)
        changeMotion(target, MotionName::damage);
    else
        target.motionPlayFlag = false;
    giveStatus(target, {.key = Status::stop,
                        .type = values.type,
                        .time = inSteps(time),
                        .sprite = std::string(values.type == StatusType::stone ? "" : nameOf(values.type))});
}

// A broken one may be replaced at once.
void Fight::giveBarrier(Actor& target, Status kind, const Abnormal& values) {
    // Both kinds share these fields of the actor, so an unbroken barrier of either kind keeps out
    // a new one.
    if (target.barrier > 0) return;
    target.barrier = target.maxbarrier = values.maxbarrier;
    target.barrierType = values.barrierType;
    target.barrierAbsorption = values.absorbsIntoEN;
    giveStatus(target, {.key = kind, .time = inSteps(values.time), .sprite = nameOf(kind)});
}

// Whoever is in the middle of what he can do no longer is shaken out of it.
void Fight::intercept(Actor& target, Status kind) {
    if (skip()) return;
    std::string_view motion = target.motion->name();
    const Fighter& sheet = target.sheet;
    // Outside these three motions the type stays 0, which is neither 'm' nor 'p'; only
    // skillIntercept can then break the motion off, going by its name.
    BlowType type = motion == MotionName::attack   ? sheet.attackType
                    : motion == MotionName::second ? sheet.skills[1].type
                    : motion == MotionName::third  ? sheet.skills[2].type
                                                   : BlowType(0);
    bool isBrokenOff = (kind == Status::magicIntercept && type == 'm') ||
                       (kind == Status::physicsIntercept && type == 'p') ||
                       (kind == Status::skillIntercept && motion.find("skill") != motion.npos);
    if (!isBrokenOff) return;
    // The fighter may fall before this runs, so he is asked again.
    tweens.wait(10, [this, &target] {
        if (target.aliveFlag) shake(target);
    });
}

void Fight::countDownStatuses(Actor& actor) {
    // The index moves on only when the entry stays: ending one draws the next into its place.
    for (std::size_t i = 0; i < actor.abn.size();) {
        // Damage comes before the count, so an entry with one step left still does its last share.
        if (actor.abn[i].par) tickContinuedDamage(actor, actor.abn[i]);
        if (--actor.abn[i].time > 0)
            i++;
        else
            endStatus(actor, i);
    }
}

void Fight::endStatus(Actor& actor, std::size_t place) {
    // Taken out of the list first, so that whatever the ending sets off no longer finds the status
    // on him. The watcher gets a reference to this local copy, valid during the call alone.
    StatusEntry entry = std::move(actor.abn[place]);
    actor.abn.erase(actor.abn.begin() + std::ptrdiff_t(place));
    if (entry.key.status == Status::stop) {
        actor.motionPlayFlag = true;
        if (entry.type == StatusType::stun) {
            actor.actionMotion = false;
            changeMotion(actor, MotionName::idle);
        } else {
            shake(actor, true);
        }
    } else if (isBarrier(entry.key.status)) {
        actor.barrier = actor.maxbarrier = 0;
        actor.barrierType.clear();
        actor.barrierAbsorption = false;
    }
    tell([&](BattleWatcher& watcher) { watcher.onStatusEnd(actor, entry); });
}

void Fight::endStatuses(Actor& actor) {
    while (!actor.abn.empty())
        endStatus(actor, 0);
}

// Neutral statuses stay in either group. What the stage gave may be stripped in the loop,
// NoRecovery for one, so the rule is applied after it; done before, it would be lost again.
void Fight::removeAbnormal(Actor& actor, StatusGroup group) {
    if (actor.abn.empty()) return;
    auto nature = group == StatusGroup::debuffs ? StatusKind::Nature::harms : StatusKind::Nature::helps;
    for (std::size_t i = 0; i < actor.abn.size();) {
        if (natureOf(actor.abn[i]) == nature)
            endStatus(actor, i);
        else
            i++;
    }
    // No cleansing strips what the stage itself gives.
    if (actor.type == Side::enemy || rulesBindPlayers()) setRuleBarrier(actor);
}

// By chance, or since the target's level is low enough; never through an immunity or a barrier.
bool Fight::checkLvPar(double percent, double lv, Actor& target, BlowType type) {
    // The random number is drawn first, so the level never changes how many are used up. A target
    // of level 40 is taken for certain when lv is 50.
    bool isTaken = battleRandom(1, 100) <= percent || target.sheet.lv <= lv;
    bool isImmune =
        checkAbn(target, Status::invincible) || isDisabledFor(target, type) || isBarrierAgainst(target, type);
    if (isImmune) effectFunc(target, EffectKind::disabled);
    return isTaken && !isImmune;
}
