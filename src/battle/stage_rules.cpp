// What a stage adds to the rules. Where a rule changes a blow, a status or health, it stands there.
#include "battle/fight.h"

namespace {

struct RuleStatus {
    int rule;
    std::string_view kind;
};

constexpr RuleStatus ruleStatuses[] = {
    {1, "physicsDisabled"},     {2, "magicDisabled"},        {3, "maleDisabled"},
    {4, "femaleDisabled"},      {5, "atbReduction_1"},       {6, "atbReduction_2"},
    {7, "atbReduction_3"},      {8, "atbReduction_4"},       {9, "atbReduction_5"},
    {10, "atbReduction_6"},     {11, "atbDisabled_1"},       {12, "atbDisabled_2"},
    {13, "atbDisabled_3"},      {14, "atbDisabled_4"},       {15, "atbDisabled_5"},
    {16, "atbDisabled_6"},      {17, "lineReduction_front"}, {18, "lineReduction_middle"},
    {19, "lineReduction_back"}, {20, "lineDisabled_front"},  {21, "lineDisabled_middle"},
    {22, "lineDisabled_back"},  {23, "NoRecovery"},          {201, "atbOnly_1"},
    {202, "atbOnly_2"},         {203, "atbOnly_3"},          {204, "atbOnly_4"},
    {205, "atbOnly_5"},         {206, "atbOnly_6"},
};

}  // namespace

void Fight::setRuleBarrier(Actor& actor) {
    constexpr double forGood = StatusEntry::forWholeBattle;
    for (auto [rule, kind] : ruleStatuses)
        if (rule == plan.stageRule) setAbnormal(actor, kind, {.time = forGood});
    if (plan.stageRule != StageRule::painfulHits) return;
    for (const char* stat : {"def", "mr"})
        setAbnormal(actor, "buff", {.time = forGood, .power = 9999999, .name = stat});
}

bool Fight::rulesBindPlayers() const {
    return plan.mode == "arena_replay" || plan.mode == "guildCooperation" || plan.mode == "cave";
}

// The foe whom the story has made far too strong for its heroes.
bool Fight::cannotFall(const Actor& actor) const {
    bool isOfStory = plan.stageRule == StageRule::toldFight || isLostFight();
    return isOfStory && wave == 3 && actor.type == Side::enemy && actor.index == 1;
}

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
    if (plan.stageRule == StageRule::stopFirst && isEnemy && !checkAbn(target, "stop")) {
        impact.damage = 0;
        impact.isEvaded = true;
    }
    if (plan.stageRule == StageRule::painfulHits && !isEnemy)
        setAbnormal(attacker, "continuedDamage", {.time = 100, .type = "hpDecrease209", .par = 10});
}

// The heroes give in after two seconds of its last wave.
void Fight::giveInToLostFight() {
    if (!isLostFight() || wave != 3) return;
    auto giveIn = [this] {
        for (Actor* actor : party) {
            if (!actor->aliveFlag) continue;
            changeMotion(*actor, "idle");
            actor->aliveFlag = false;
        }
    };
    tweens.ownTransSet(*party.front(), {.time = 2000, .holdsInSpecials = true, .onEnd = giveIn});
}
