// Damage and healing over time. It never kills.
#include "battle/fight.h"
#include "chara/motion_names.h"

// Under some stage rules no enemy takes any.
bool Fight::doesRuleSpare(const Actor& actor) const {
    using namespace StageRule;
    int rule = plan.stageRule;
    if (actor.type != Side::enemy) return false;
    return rule == oneDamage || rule == painfulHits || rule == strongBuffs ||
           (rule == stopFirst && !checkAbn(actor, Status::stop));
}

// Whom fire, or another element, can't hurt at all.
static bool isProofAgainst(const Actor& actor, int attribute) {
    if (Fight::checkAbn(actor, Status::invincible)) return true;
    if (attribute == Attribute::fire && Fight::checkAbn(actor, {Status::atbDisabled, attribute})) return true;
    return std::ranges::any_of(Attribute::all, [&](int only) {
        return only != attribute && Fight::checkAbn(actor, {Status::atbOnly, only});
    });
}

// What is left of a fire's time or heat on those who stand it better.
static double onSkinOf(const Actor& actor, double fire) {
    if (Fight::checkAtb(actor, Attribute::water)) fire /= 2;
    if (Fight::checkAbn(actor, {Status::atbReduction, Attribute::fire})) fire /= 2;
    return fire;
}

double Fight::burningTime(const Actor& target, StatusType type, double time) const {
    using enum StatusType;
    if (checkAbn(target, Status::continueDisabled)) return 0;
    if (skip() && type != hpDecreaseB) return time;
    bool isOpposed = type == fire || type == poison || type == hpDecreaseB;
    if (isOpposed && doesRuleSpare(target)) return 0;
    if (type == hpDecreaseB && checkAbn(target, Status::invincible)) return 0;
    if (type == fire) return isProofAgainst(target, Attribute::fire) ? 0 : onSkinOf(target, time);
    if (type == poison) {
        if (isProofAgainst(target, Attribute::wind)) return 0;
        if (checkAtb(target, Attribute::wind)) time /= 2;
    }
    return time;
}

void Fight::giveContinuedDamage(Actor& target, const Abnormal& values) {
    StatusKey name(Status::continuedDamage, values.type);
    if (checkAbn(target, name)) return;
    bool isSeen = values.type == StatusType::fire || values.type == StatusType::aroundFire;
    // A percentage for the whole time becomes each step's share: par / 100 / inSteps(time).
    giveStatus(target, {.key = name,
                        .type = values.type,
                        .time = inSteps(burningTime(target, values.type, values.time)),
                        .par = values.time > 0 ? values.par / (6 * values.time) : 0,
                        .sprite = std::string(isSeen ? name.member : "")});
}

void Fight::tickContinuedDamage(Actor& actor, StatusEntry& entry) {
    using enum StatusType;
    if (entry.type == aroundFire) return burnAround(actor, entry.par);
    double damage = actor.sheet.maxhp * entry.par;
    if (entry.type == hpHeal) {
        if (actor.hp - damage <= actor.sheet.maxhp) hpUpdateFunc(actor, -damage, true);
    } else if (entry.type == hpDecrease || entry.type == hpDecreaseC) {  // what his own skill costs him
        bite(actor, damage);
        bool isDone = entry.type == hpDecrease && actor.motion->name() != MotionName::special;
        if (isDone || actor.hp <= actor.sheet.maxhp * 0.1) entry.time = 0;
    } else if (plan.stageRule == StageRule::painfulHits && actor.type == Side::enemy) {
        bite(actor, std::min(damage, actor.hp - 1));
    } else if (!doesRuleSpare(actor)) {
        bite(actor, damage);
    }
}

// One that would kill is spared him.
void Fight::bite(Actor& actor, double damage) {
    if (damage && actor.hp - damage > 0) hpUpdateFunc(actor, -damage, true);
}

// The bearer burns; who stands near him takes the damage.
void Fight::burnAround(const Actor& actor, double par) {
    for (Actor* target : getInRangeTarget(actor, Whom::opponents, Shape::around))
        if (!isProofAgainst(*target, Attribute::fire) && !doesRuleSpare(*target))
            bite(*target, onSkinOf(*target, target->sheet.maxhp * par));
}
