// What a stage adds to the rules. Where a rule changes a blow, a status or health, it stands there.
#include "battle/fight.h"
#include "chara/motion_names.h"

namespace {

struct RuleStatus {
    int rule;
    StatusKey status;
};

// setRuleBarrier walks the whole table without stopping at a match, so a rule may have more than
// one row. Rule 12 finds its row and gives atbDisabled with the member "2".
constexpr RuleStatus ruleStatuses[] = {
    {1, Status::physicsDisabled},
    {2, Status::magicDisabled},
    {3, Status::maleDisabled},
    {4, Status::femaleDisabled},
    {5, {Status::atbReduction, 1}},
    {6, {Status::atbReduction, 2}},
    {7, {Status::atbReduction, 3}},
    {8, {Status::atbReduction, 4}},
    {9, {Status::atbReduction, 5}},
    {10, {Status::atbReduction, 6}},
    {11, {Status::atbDisabled, 1}},
    {12, {Status::atbDisabled, 2}},
    {13, {Status::atbDisabled, 3}},
    {14, {Status::atbDisabled, 4}},
    {15, {Status::atbDisabled, 5}},
    {16, {Status::atbDisabled, 6}},
    {17, {Status::lineReduction, "front"}},
    {18, {Status::lineReduction, "middle"}},
    {19, {Status::lineReduction, "back"}},
    {20, {Status::lineDisabled, "front"}},
    {21, {Status::lineDisabled, "middle"}},
    {22, {Status::lineDisabled, "back"}},
    {23, Status::NoRecovery},
    {201, {Status::atbOnly, 1}},
    {202, {Status::atbOnly, 2}},
    {203, {Status::atbOnly, 3}},
    {204, {Status::atbOnly, 4}},
    {205, {Status::atbOnly, 5}},
    {206, {Status::atbOnly, 6}},
};

}  // namespace

// May be called again for the same actor, as removeAbnormal does: a status that he still carries
// is refused, and an equal buff takes the place of the old one instead of adding to it. The time
// is infinite, so counting it down never ends it.
void Fight::setRuleBarrier(Actor& actor) {
    constexpr double forGood = StatusEntry::forWholeBattle;
    for (const auto& [rule, status] : ruleStatuses)
        if (rule == plan.stageRule) setAbnormal(actor, status, {.time = forGood});
    if (plan.stageRule != StageRule::painfulHits) return;
    for (Stat stat : {Stat::def, Stat::mr})
        setAbnormal(actor, Status::buff, {.time = forGood, .power = 9999999, .stat = stat});
}

bool Fight::rulesBindPlayers() const {
    return plan.mode == "arena_replay" || plan.mode == "guildCooperation" || plan.mode == "cave";
}

// The foe whom the story has made far too strong for its heroes.
bool Fight::cannotFall(const Actor& actor) const {
    bool isOfStory = plan.stageRule == StageRule::toldFight || isLostFight();
    return isOfStory && wave == 3 && actor.type == Side::enemy && actor.index == 1;
}

// Multiplies in place, so it must run once for an actor: a second call would bring his attack to
// 10000 times what it was. Health and its maximum grow alike, which keeps his share of health.
void Fight::raiseWhoCannotFall(Actor& actor) {
    if (!cannotFall(actor)) return;
    actor.atk *= 100;
    actor.def *= 100;
    actor.mr *= 100;
    actor.hp *= 10;
    actor.sheet.maxhp *= 10;
    actor.ac = actor.maxac = 10 + 5;
}

// A lesson in healing begins with something to heal.
bool Fight::isHalfHealthy(const Actor& actor) const {
    constexpr int healer = 10022;
    return plan.stageRule == StageRule::lessonOnHealing && wave == 1 && actor.type == Side::player &&
           actor.sheet.no != healer;
}

void Fight::applyStageRule(Impact& impact, Actor& attacker, Actor& target) {
    bool isEnemy = target.type == Side::enemy;
    if (plan.stageRule == StageRule::oneDamage && isEnemy) impact.damage = std::min(impact.damage, 1.0);
    // Until the enemy carries a stop of some type, blows count as evaded and take nothing from
    // him; after that this rule leaves them alone.
    if (plan.stageRule == StageRule::stopFirst && isEnemy && !checkAbn(target, Status::stop)) {
        impact.damage = 0;
        impact.isEvaded = true;
    }
    if (plan.stageRule == StageRule::painfulHits && !isEnemy)
        setAbnormal(attacker, Status::continuedDamage,
                    {.time = 100, .type = StatusType::hpDecrease209, .par = 10});
}

// The heroes give in after two seconds of its last wave.
void Fight::giveInToLostFight() {
    if (!isLostFight() || wave != 3) return;
    // Runs two seconds later, so it asks again who is alive by then. Those it marks drop out of
    // their side's list at the next rebuildSideLists, but stay on the stage until their alpha is
    // down to 0.
    auto giveIn = [this] {
        for (Actor* actor : party) {
            if (!actor->aliveFlag) continue;
            changeMotion(*actor, MotionName::idle);
            actor->aliveFlag = false;
        }
    };
    // No place to go to is given: the call serves as a clock, tied to the first of the party,
    // which therefore must not be empty.
    tweens.ownTransSet(*party.front(), {.time = 2000, .holdsInSpecials = true, .onEnd = giveIn});
}
