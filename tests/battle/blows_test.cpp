/*
 * Checks what blows cost and what they set off: damage, dodging, barriers, energy, the tally of
 * the dead and the loss of armour. A test that needs other fields or draws changes them in the
 * plan first, because the battle takes the plan over when the Duel is built. Blows are then handed
 * to the scene, one step of the battle carries them out, and the test reads the result from the
 * actors. The numbers can be exact because every fighter has 1000 health and the draws are listed
 * beforehand.
 */
#include "tests/battle/duel.h"

namespace {

struct Attacker {
    BlowType type = 'p';  // of his blow
    int atb = 0;
    std::vector<StatusKey> statuses = {};
};

struct Target {
    std::string resist = {};
    std::array<int, 4> atbs = {};
    std::vector<StatusKey> statuses = {};
};

struct Case {
    const char* what;
    double damage;
    Attacker attacker = {};
    Target target = {};
    int rule = 0;
};

// A blow of 100 against a defence of 10.
TEST(Blows, CostWhatAttributesStatusesAndRulesSay) {
    using namespace Attribute;
    // All start from 100 - 10 = 90. A strong attribute fits a factor of 1.5 and a weak one 0.5,
    // with halves rounded up: fire on earth twice is 90 * 1.5 * 1.5 = 202.5, so 203, and fire on
    // water and earth 90 * 0.5 * 1.5 = 67.5, so 68.
    const Case cases[] = {
        {"a plain blow", 90},
        {"fire on earth twice", 203, {.atb = fire}, {.atbs = {0, earth, earth, 0}}},
        {"fire on water and earth", 68, {.atb = fire}, {.atbs = {0, water, earth, 0}}},
        {"fire on fire", 90, {.atb = fire}, {.atbs = {fire, fire, 0, 0}}},
        {"the attribute of his own blows does not defend", 90, {.atb = fire}, {.atbs = {earth, 0, 0, 0}}},
        {"light on dark", 135, {'m', light}, {.atbs = {0, dark, 0, 0}}},
        {"resistance", 45, {'p'}, {.resist = "p"}},
        {"resistance to the other kind", 90, {'m'}, {.resist = "p"}},
        {"resistance to all", 45, {'m'}, {.resist = "a"}},
        {"braced", 68, {}, {.statuses = {Status::noFlinch}}},
        {"immune to this kind", 0, {'p'}, {.statuses = {Status::physicsDisabled}}},
        {"immune to the other kind", 90, {'p'}, {.statuses = {Status::magicDisabled}}},
        {"weakened fire", 45, {.atb = fire}, {.statuses = {{Status::atbReduction, 1}}}},
        {"only fire hurts", 0, {.atb = water}, {.statuses = {{Status::atbOnly, 1}}}},
        {"only fire hurts, and this is fire", 90, {.atb = fire}, {.statuses = {{Status::atbOnly, 1}}}},
        {"killer of earth", 180, {.statuses = {{Status::atbKiller, 4}}}, {.atbs = {0, earth, 0, 0}}},
        {"killer of fire", 90, {.statuses = {{Status::atbKiller, 1}}}, {.atbs = {0, earth, 0, 0}}},
        {"front rows are weak", 45, {}, {.statuses = {{Status::lineReduction, "front"}}}},
        {"can't hit men", 0, {.statuses = {{Status::fallHit, "n"}}}},
        {"invincible", 0, {}, {.statuses = {Status::invincible}}},
        {"no enemy takes more than 1", 1, {}, {}, StageRule::oneDamage},
        {"only the stopped can be hurt", 0, {}, {}, StageRule::stopFirst},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        // A new battle for each case, so that no status and no lost health is carried over.
        BattlePlan plan = Duel::plan();
        plan.stageRule = each.rule;
        plan.waves[0][0].atbs = each.target.atbs;
        plan.waves[0][0].resist = each.target.resist;
        Duel duel(plan);
        // Statuses are set on living actors, so they have to wait until the Duel is built.
        for (const StatusKey& status : each.target.statuses)
            duel.scene.setAbnormal(duel.enemy(), status, {.time = 1000});
        for (const StatusKey& status : each.attacker.statuses)
            duel.scene.setAbnormal(duel.hero(), status, {.time = 1000});
        duel.strike(duel.hero(), duel.enemy(), 100, each.attacker.type, each.attacker.atb);
        EXPECT_EQ(1000 - duel.enemy().hp, each.damage);
    }
}

TEST(Blows, AreDoubledByLuckAndFallBackToItBehindStrongArmour) {
    BattlePlan plan = Duel::plan();
    // A blow takes two values from 1.100, one for luck and then one for dodging. The 1 doubles the
    // first blow before the defence is taken off: 2 * 100 - 10 = 190. The second, 5 against 10,
    // would leave nothing, so it costs the 7 from 1.20 instead.
    plan.draws = {{"1.100", {1, 100, 50, 100}}, {"1.3", {1, 1}}, {"0.1", {0}}, {"1.20", {7}}};
    Duel duel(plan);
    duel.strike(duel.hero(), duel.enemy(), 100);
    EXPECT_EQ(duel.enemy().hp, 1000 - 190);
    duel.strike(duel.hero(), duel.enemy(), 5);
    EXPECT_EQ(duel.enemy().hp, 1000 - 190 - 7);
}

TEST(Blows, DodgeChanceEndsAtNinetyAndStoppedOnesNeverDodge) {
    BattlePlan plan = Duel::plan();
    plan.waves[0][0].eva = 500;
    // The second value of each pair decides: 90 still dodges and 91 no longer does, although eva
    // is 500. The last pair has a 1, which would surely dodge if the enemy weren't stopped.
    plan.draws["1.100"] = {50, 90, 50, 91, 50, 1};
    Duel duel(plan);
    duel.strike(duel.hero(), duel.enemy(), 100);
    EXPECT_EQ(duel.enemy().hp, 1000);
    duel.strike(duel.hero(), duel.enemy(), 100);
    EXPECT_EQ(duel.enemy().hp, 910);
    duel.scene.setAbnormal(duel.enemy(), Status::stop, {.time = 1000, .type = StatusType::freeze});
    duel.strike(duel.hero(), duel.enemy(), 100);
    EXPECT_EQ(duel.enemy().hp, 820);
}

TEST(Blows, BreakBarriersAndGoThroughThemUntilTheirTimeIsOver) {
    Duel duel(Duel::plan());
    Actor& enemy = duel.enemy();
    duel.scene.setAbnormal(enemy, Status::magicAbsorption,
                           {.time = 10000, .maxbarrier = 200, .barrierType = "m", .absorbsIntoEN = true});
    duel.strike(duel.hero(), enemy, 100, 'p');
    EXPECT_EQ(enemy.hp, 910) << "it stops only magic";
    // 310 - 10 leaves 300. The barrier takes 200 of it and 100 reach the health, while the barrier
    // itself ends at 200 - 300 = -100.
    duel.strike(duel.hero(), enemy, 310, 'm');
    EXPECT_EQ(enemy.hp, 810);
    EXPECT_EQ(enemy.barrier, -100);
    EXPECT_GE(enemy.energy, 200) << "what it took fills the gauge";
    // The status still has time left, but its barrier is used up, so the full 90 go through.
    duel.strike(duel.hero(), enemy, 100, 'm');
    EXPECT_EQ(enemy.hp, 720);
}

TEST(Blows, OfOneStepSeeTheHealthFromBeforeIt) {
    Duel duel(Duel::plan(2));
    Actor& enemy = duel.enemy();
    // Not with strike, which would run a step between the two blows.
    for (int i : {1, 2})
        duel.scene.attackFunc(duel.hero(i), {&enemy}, 2000, 'p', 0);
    duel.steps(1);
    EXPECT_EQ(duel.hero(1).energy, duel.hero(2).energy) << "both have felled him";
    EXPECT_GE(duel.hero(2).energy, 100);
    // Two deadly blows, but one death. 20001 is the number Duel gives to every fighter.
    EXPECT_EQ(duel.battle.outcome().killTally, (std::map<int, int>{{20001, 1}}));
}

TEST(Blows, ShakeWhoeverLosesHisLastArmour) {
    BattlePlan plan = Duel::plan();
    // A 3 for each blow. 20 - 10 costs only 10 health a time, so it is the armour and not death
    // that changes the motion.
    plan.draws["1.3"] = {3, 3};
    Duel duel(plan);
    duel.strike(duel.hero(), duel.enemy(), 20);
    EXPECT_EQ(duel.enemy().motion->name(), "walk");
    duel.strike(duel.hero(), duel.enemy(), 20);
    EXPECT_EQ(duel.enemy().motion->name(), "damage");
    EXPECT_EQ(duel.enemy().ac, duel.enemy().maxac);
}

}  // namespace
