// What becomes of a blow: defence, chance, attributes, immunities, barriers, and what it does to the body.
#include "battle/fight.h"
#include "chara/motion_names.h"

namespace {

constexpr int acBreak = 3;  // a blow takes 1 to 3 off the target's armour

// Which attribute burns which: a factor for each of the three that defend.
double wheel(int attack, int defence) {
    using namespace Attribute;
    struct Relation {
        int strongAgainst, weakAgainst;
    };
    // By the attribute of the blow, from fire on.
    constexpr Relation relations[] = {{},           {earth, water}, {fire, wind}, {water, earth},
                                      {wind, fire}, {dark, 0},      {light, 0}};
    // A blow outside fire to dark, or an empty place of the target, changes nothing. Fire gets 1.5
    // against earth, 0.5 against water and 1 against fire.
    if (attack < fire || attack > dark || !defence) return 1;
    auto [strong, weak] = relations[attack];
    return defence == strong ? 1.5 : defence == weak ? 0.5 : 1;
}

}  // namespace

// Only asks for the blow; attackResultFunc() strikes it when applyQueues() gets there. Watchers
// are told before the entry is moved away, and a power still to be worked out reaches them as 0.
void Fight::attackFunc(Attack attack) {
    tell([&](BattleWatcher& watcher) {
        watcher.onAttack(*attack.chara, attack.list, attack.power.value_or(0), attack.type, attack.atb);
    });
    attackQueue.push_back(std::move(attack));
}

// A power given with the blow is kept; otherwise it comes from the attacker's values at this
// moment, not when he asked. With attackAddM both attack values count half and the blow turns
// magical, so judge() sets mr against it: 301 and 200 make 250.5, and strike() gets 250.
void Fight::attackResultFunc(Attack& attack) {
    Actor& attacker = *attack.chara;
    double power = attack.power.value_or(0);
    if (!attack.power && checkAbn(attacker, Status::attackAddM)) {
        attack.type = 'm';
        power = std::ceil(getCharaParams(attacker, Stat::atk) + getCharaParams(attacker, Stat::matk)) * 0.5;
    } else if (!attack.power) {
        power = getCharaParams(attacker, attack.type == 'm' ? Stat::matk : Stat::atk);
    }
    // Sums only what got through, so stealLife() has no share in what barriers took.
    double total = 0;
    for (Actor* target : attack.list)
        total += strike(attack, std::floor(power), *target);
    stealLife(attacker, total);
}

// Gives the health that it cost.
double Fight::strike(const Attack& attack, double power, Actor& target) {
    Actor& attacker = *attack.chara;
    bool hitsHimself = &attacker == &target && checkAbn(attacker, Status::confusion);
    if (hitsHimself || !target.aliveFlag) return 0;
    // Counts as a hit, but nothing is judged and no number drawn.
    if (target.noDamage) {
        target.damageCount++;
        return 0;
    }
    Impact impact = judge(attack, power, target);
    bool isKilled = false;
    // A dodge leaves the damage at 0 too, so it must be asked for before the plain miss.
    // hitBarrier() cuts impact.damage down to what went through; a blow swallowed whole therefore
    // brings neither onHit nor flinching nor gauge below.
    if (impact.isEvaded) {
        dodge(attacker, target);
    } else if (impact.damage <= 0) {
        tell([&](BattleWatcher& watcher) { watcher.onMiss(attacker, target, false); });
    } else if (isBarrierAgainst(target, attack.type)) {
        isKilled = hitBarrier(impact, attacker, target);
    } else {
        isKilled = applyImpact(impact, attacker, target);
    }

    if (isKilled) {
        if (attack.onHit) attack.onHit(target);
        constexpr GaugeGain forKill = {
            .points = MAX_ENERGY * 0.1, .ownShare = 0.5, .most = 300, .gearShare = 0.15};
        gainEnergy(attacker, gaugeFor(attacker, forKill));
    } else if (impact.damage > 0) {
        target.damageCount++;
        if (attack.onHit) attack.onHit(target);
        flinch(attacker, target, impact);
        // Losing a fifth of full health is worth 0.2 * 0.65, or 13 percent of MAX_ENERGY, before
        // gaugeFor() adds the shares.
        double pain = impact.damage / target.sheet.maxhp * MAX_ENERGY * 0.65;
        addEN(target, gaugeFor(target, {.points = pain, .ownShare = 0.25, .gearShare = 0.1}));
    }
    return impact.damage;
}

// In percent: wits decide over magic, quick feet over everything else.
double Fight::criticalChance(const Attack& attack, const Actor& target) const {
    if (plan.mode == "demo") return 0;
    const Actor& attacker = *attack.chara;
    bool isMagic = attack.type == 'm';
    // A value of 200 gives 20 percent. Magic adds a hundredth of the lead in INT, so 300 more make
    // 23; other blows lose a hundredth of the target's AGI, and the attacker's own does not count.
    double own = getCharaParams(attacker, isMagic ? Stat::magicCritical : Stat::atkCritical) * 0.1;
    double edge = isMagic ? getCharaParams(attacker, Stat::INT) - getCharaParams(target, Stat::INT)
                          : -getCharaParams(target, Stat::AGI);
    return std::clamp(own + edge * 0.01, 1.0, 75.0);
}

// Critical hits, defence, dodging and immunities.
Fight::Impact Fight::judge(const Attack& attack, double power, Actor& target) {
    Actor& attacker = *attack.chara;
    bool isMagic = attack.type == 'm';
    // This draw is made even when the chance is 0. Devices in a shared fight work from one seed,
    // so a draw added, dropped or moved here shifts those that follow.
    Impact impact = {.damage = power,
                     .isCritical = battleRandom(1, 100) <= criticalChance(attack, target),
                     .type = attack.type,
                     .atb = attack.atb};
    // Multiplied before defence comes off, so a critical hit can be worth far more than double:
    // with criticalPlus at 0, power 500 against 300 leaves 200, a critical one 1000 - 300 = 700.
    if (impact.isCritical)
        impact.damage = std::ceil(impact.damage * (2 + getCharaParams(attacker, Stat::criticalPlus)));
    impact.damage -= getCharaParams(target, isMagic ? Stat::mr : Stat::def);
    // Defence alone does not stop a blow: 200 against 300 becomes a draw from 1 to 20.
    if (impact.damage < 1) impact.damage = battleRandom(1, 20);
    // Added after defence, which therefore does not lessen it.
    impact.damage += getCharaParams(attacker, isMagic ? Stat::passMatk : Stat::passAtk);

    // An immune target draws nothing for dodging, and isEvaded stays false, so dodge() pays him no
    // gauge.
    bool isInVain = isImmune(attacker, attack.type, target);
    impact.isEvaded = !isInVain && isDodged(attacker, target);
    if (isInVain || impact.isEvaded) impact.damage = 0;
    if (impact.damage > 0) weaken(impact, attack, target);
    if (impact.damage > 0) applyAttributes(impact, attack, target);
    // The stage's rule comes last and is asked even when the damage is already 0.
    applyStageRule(impact, attacker, target);
    return impact;
}

// Blows of this kind do nothing to him.
bool Fight::isDisabledFor(const Actor& target, BlowType type) {
    return (type == 'p' && checkAbn(target, Status::physicsDisabled)) ||
           (type == 'm' && checkAbn(target, Status::magicDisabled));
}

bool Fight::isImmune(const Actor& attacker, BlowType type, Actor& target) {
    if (checkAbn(target, Status::invincible)) return true;
    bool isDisabled = isDisabledFor(target, type) ||
                      (attacker.sheet.gender == 'm' && checkAbn(target, Status::maleDisabled)) ||
                      (attacker.sheet.gender == 'f' && checkAbn(target, Status::femaleDisabled));
    if (isDisabled) effectFunc(target, EffectKind::disabled);
    return isDisabled;
}

bool Fight::isDodged(const Actor& attacker, const Actor& target) {
    double chance = getCharaParams(target, Stat::eva) + getCharaParams(target, Stat::AGI) * 0.01 -
                    getCharaParams(attacker, Stat::hit) - getCharaParams(attacker, Stat::AGI) * 0.01;
    // Drawn before stop is looked at, so a stopped target uses up the same draw as a moving one.
    // Eva 20 and AGI 1000 against hit 5 and AGI 500 make 30 - 10 = 20, and draws up to 20 miss.
    bool isAimedWell = battleRandom(1, 100) > std::min(chance, 90.0);
    if (checkAbn(target, Status::stop)) return false;
    // With fallHit against the target's gender the blow misses whatever was drawn, past the cap of
    // 90 too.
    return !isAimedWell || checkAbn(attacker, {Status::fallHit, std::string_view(&target.sheet.gender, 1)});
}

// Whatever the target carries against blows of this kind, and the attacker against such targets.
void Fight::weaken(Impact& impact, const Attack& attack, Actor& target) {
    if (target.abn.empty() && attack.chara->abn.empty()) return;
    const Actor& attacker = *attack.chara;
    // Rounding up after each factor keeps positive damage at 1 or more, and makes the order count:
    // 5 halved is 3, and three quarters of that are 3 again.
    auto scale = [&](bool applies, double factor) {
        if (applies) impact.damage = std::ceil(impact.damage * factor);
    };
    std::string_view line = lineNames[int(attacker.sheet.line)];
    scale(attacker.sheet.gender == 'f' && checkAbn(target, Status::femaleReduction), 0.5);
    scale(attacker.sheet.gender == 'm' && checkAbn(target, Status::maleReduction), 0.5);
    scale(checkAbn(target, Status::noFlinch), 0.75);
    // However many of the target's attributes the attacker hunts, the damage doubles once.
    bool isHisPrey = std::ranges::any_of(Attribute::all, [&](int attribute) {
        return checkAtb(target, attribute) && checkAbn(attacker, {Status::atbKiller, attribute});
    });
    scale(isHisPrey, 2);
    scale(checkAbn(target, {Status::atbReduction, attack.atb}), 0.5);
    scale(checkAbn(target, {Status::lineReduction, line}), 0.5);
    auto only = std::ranges::find_if(Attribute::all, [&](int attribute) {
        return checkAbn(target, {Status::atbOnly, attribute});
    });
    bool isWrongOne = only != Attribute::all.end() && *only != attack.atb;
    if (isWrongOne || checkAbn(target, {Status::atbDisabled, attack.atb})) {
        impact.damage = 0;
        effectFunc(target, EffectKind::disabled);
    }
    if (checkAbn(target, {Status::lineDisabled, line})) impact.damage = 0;
}

void Fight::applyAttributes(Impact& impact, const Attack& attack, const Actor& target) {
    // Place 0 takes no part. The others multiply: fire against earth twice makes 2.25, against
    // earth and water 0.75.
    for (std::size_t i = 1; i < target.atbs.size(); i++)
        impact.factor *= wheel(attack.atb, target.atbs[i]);
    const std::string& resist = target.sheet.resist;
    bool isKnown = attack.type == 'p' || attack.type == 'm';
    // The halving goes into the factor, by which applyImpact() picks the kind of number: 1.5 * 0.5
    // = 0.75 shows as weak.
    if (isKnown && (resist == "a" || resist == std::string_view(&attack.type, 1))) impact.factor *= 0.5;
    impact.damage = std::ceil(impact.damage * impact.factor);
}

void Fight::dodge(Actor& attacker, Actor& target) {
    tell([&](BattleWatcher& watcher) { watcher.onMiss(attacker, target, true); });
    if (!checkAbn(target, Status::evaEnergy)) return;
    // The more of the other side still stand, the less a dodge is worth.
    double standing = double(getInRangeTarget(attacker, Whom::allies, Shape::all).size());
    double recovered = std::ceil(getCharaParams(target, Stat::energyRecover) * 0.4);
    // With recovered at 40, one left standing adds 40, four add 16 and six nothing.
    gainEnergy(target, gaugeFor(target, {.ownShare = 0.25}) + std::ceil(recovered * (1.2 - 0.2 * standing)));
}

bool Fight::isBarrierAgainst(const Actor& target, BlowType type) {
    // A blow of type 0 is stopped only by a barrier against "all".
    return target.barrier > 0 &&
           (target.barrierType == "all" || (type && target.barrierType == std::string_view(&type, 1)));
}

// The barrier takes what it can; the rest goes through, and so do all blows after it.
bool Fight::hitBarrier(Impact& impact, Actor& attacker, Actor& target) {
    // A barrier of 100 hit by 250 falls to -150: 100 are absorbed, 150 go through. It stays below
    // 0, so isBarrierAgainst() no longer finds it.
    target.barrier -= impact.damage;
    double overflow = std::max(-target.barrier, 0.0), absorbed = impact.damage - overflow;
    impact.damage = overflow;
    if (!overflow) impact.isCritical = false;
    tell([&](BattleWatcher& watcher) { watcher.onBarrier(attacker, target, absorbed); });
    bool isKilled = overflow && applyImpact(impact, attacker, target);
    // Pays for the absorbed part alone, even if the rest killed him: 100 of a full health of 1000
    // give a tenth of MAX_ENERGY.
    if (target.barrierAbsorption)
        gainEnergy(target, std::ceil(absorbed / target.sheet.maxhp * MAX_ENERGY), impact.isCritical);
    return isKilled;
}

bool Fight::applyImpact(const Impact& impact, Actor& attacker, Actor& target) {
    NumberKind kind = impact.factor > 1   ? NumberKind::strong
                      : impact.factor < 1 ? NumberKind::weak
                                          : NumberKind::plain;
    bool isKilled = hpUpdateFunc(target, -impact.damage);
    auto& dealt = attacker.type == Side::player ? outcome.damagePlayer : outcome.damageEnemy;
    // The whole damage is credited, even beyond the health that was left.
    dealt[attacker.sheet.dataIndex] += impact.damage;
    tell([&](BattleWatcher& watcher) {
        watcher.onHit(
            {attacker, target, impact.damage, impact.isCritical, kind, isKilled, impact.type, impact.atb});
    });
    numEffFunc(target, -impact.damage, kind, impact.isCritical);
    effectFunc(target, EffectKind::damage);
    return isKilled;
}

// Blows wear the target's armour down until one breaks it and shakes him.
void Fight::flinch(Actor& attacker, Actor& target, const Impact& impact) {
    if (checkAbn(target, Status::stop) || checkAbn(target, Status::noFlinch) || attacker.isShadow) return;
    // Armour breaks below 0, not at 0: from 4, draws of 3 and 1 leave it holding, and the next
    // breaks it. A critical hit breaks it at once, yet draws all the same.
    target.ac -= battleRandom(1, acBreak);
    if (target.ac >= 0 && !impact.isCritical) return;

    target.ac = std::floor(getCharaParams(target, Stat::maxac));
    double share = impact.damage / target.sheet.maxhp;
    bool isHard = (share > 0.1 && battleRandom(0, 1) == 1) || impact.isCritical;
    tell([&](BattleWatcher& watcher) { watcher.onFlinch(target, !isHard); });
    if (isHard) {
        voice(target, "damage");
    } else {
        // A soft blow lets him go after 75 to 500 ms. Damage 800 and STR 200 against a full health
        // of 10000 make 1000 / 2000 = 0.5, so 250 ms. By then another motion may have begun, whose
        // flag must stay up.
        double strength = (impact.damage + getCharaParams(attacker, Stat::STR)) / (target.sheet.maxhp * 0.2);
        tweens.wait(std::ceil(500 * std::clamp(strength, 0.15, 1.0)), [&target] {
            if (target.motion->name() == MotionName::damage) target.actionMotion = false;
        });
    }
    // Read before shake() puts the damage motion in its place. A blow of a tenth of full health
    // takes half of maxatkInterval off.
    std::string_view motion = target.motion->name();
    if (motion != MotionName::idle && motion != MotionName::walk)
        target.atkInterval -= getCharaParams(target, Stat::maxatkInterval) * share / 0.2;
    shake(target);
}

// Breaks off what he does. `again` also when he is shaking already.
void Fight::shake(Actor& actor, bool again) {
    if (actor.actionMotion) endRunningSpecial(actor);
    actor.actionMotion = true;
    auto recover = [this, &actor] {
        actor.actionMotion = false;
        endRunningSpecial(actor);
        changeMotion(actor, MotionName::idle);
    };
    changeMotion(actor, MotionName::damage, recover, again);
}

void Fight::stealLife(Actor& attacker, double total) {
    if (total <= 0) return;
    tweens.wait(100, [this, &attacker, total] {
        double absorption = getCharaParams(attacker, Stat::hpAbsorption);
        // Asked only now, since within the 100 ms he may have died or been healed. With hpRecover
        // at 0 and a total of 1000, an absorption of 50 heals 200; 150 would heal 600 and is held
        // to 400.
        if (!attacker.aliveFlag || absorption <= 0 || attacker.hp >= attacker.sheet.maxhp) return;
        double heal =
            std::min(std::ceil(absorption * 0.004 * (total + getCharaParams(attacker, Stat::hpRecover))),
                     std::ceil(total * 0.4));
        hpUpdateFunc(attacker, heal);
        numEffFunc(attacker, heal);
    });
}
