// Damage and healing over time. It never kills.
#include "battle/fight.h"

// Under some stage rules no enemy takes any.
bool Fight::doesRuleSpare(const Actor& actor) const {
    using namespace StageRule;
    int rule = plan.stageRule;
    if (actor.type != Side::enemy) return false;
    return rule == oneDamage || rule == painfulHits || rule == strongBuffs ||
           (rule == stopFirst && !checkAbn(actor, "stop"));
}

// Whom fire, or another element, can't hurt at all.
static bool isProofAgainst(const Actor& actor, int attribute) {
    if (Fight::checkAbn(actor, "invincible")) return true;
    for (int only = 1; only <= 6; only++)
        if (only != attribute && Fight::checkAbn(actor, "atbOnly_", only)) return true;
    return attribute == Attribute::fire && Fight::checkAbn(actor, "atbDisabled_", Attribute::fire);
}

// What is left of a fire's time or heat on those who stand it better.
static double onSkinOf(const Actor& actor, double fire) {
    if (Fight::checkAtb(actor, Attribute::water)) fire /= 2;
    if (Fight::checkAbn(actor, "atbReduction_", Attribute::fire)) fire /= 2;
    return fire;
}

double Fight::burningTime(const Actor& target, const std::string& type, double time) const {
    if (checkAbn(target, "continueDisabled")) return 0;
    bool isOpposed = type == "fire" || type == "poison" || type == "hpDecreaseB";
    if (isOpposed && doesRuleSpare(target)) return 0;
    if (type == "hpDecreaseB" && checkAbn(target, "invincible")) return 0;
    if (type == "fire") return isProofAgainst(target, Attribute::fire) ? 0 : onSkinOf(target, time);
    if (type == "poison") {
        if (isProofAgainst(target, Attribute::wind)) return 0;
        if (checkAtb(target, Attribute::wind)) time /= 2;
    }
    return time;
}

void Fight::giveContinuedDamage(Actor& target, const Abnormal& values) {
    std::string key = "continuedDamage" + values.type;
    if (checkAbn(target, key)) return;
    giveStatus(target, {.key = key,
                        .type = values.type,
                        .time = inSteps(burningTime(target, values.type, values.time)),
                        .par = values.time > 0 ? values.par / (6 * values.time) : 0,
                        .sprite = values.type == "fire" || values.type == "aroundFire" ? values.type : ""});
}

void Fight::tickContinuedDamage(Actor& actor, StatusEntry& entry) {
    double damage = actor.sheet.maxhp * entry.par;
    auto take = [&](Actor& from, double points) {
        if (points && from.hp - points > 0) hpUpdateFunc(from, -points, true);
    };
    if (entry.type == "aroundFire") return burnAround(actor, entry.par);
    if (entry.type == "hpHeal") {
        if (actor.hp - damage <= actor.sheet.maxhp) hpUpdateFunc(actor, -damage, true);
        return;
    }
    bool isOwnCost = entry.type == "hpDecrease" || entry.type == "hpDecreaseC";
    if (isOwnCost) {
        take(actor, damage);
        bool isDone = entry.type == "hpDecrease" && actor.motion->name() != "a.skill";
        if (isDone || actor.hp <= actor.sheet.maxhp * 0.1) entry.time = 0;
        return;
    }
    if (plan.stageRule == StageRule::painfulHits && actor.type == Side::enemy)
        damage = std::min(damage, actor.hp - 1);
    else if (doesRuleSpare(actor))
        damage = 0;
    take(actor, damage);
}

// The bearer burns; who stands near him takes the damage.
void Fight::burnAround(const Actor& actor, double par) {
    for (Actor* target : getInRangeTarget(actor, Whom::opponents, Shape::around)) {
        if (isProofAgainst(*target, Attribute::fire) || doesRuleSpare(*target)) continue;
        double damage = onSkinOf(*target, target->sheet.maxhp * par);
        if (target->hp - damage > 0) hpUpdateFunc(*target, -damage, true);
    }
}
