/*
 * Gives fighters statuses through setAbnormal and checks how long they last, which stand together,
 * how they change stats and health, and what cleansing removes. Times go in as milliseconds and
 * are kept as steps, 60 to a second, so 1000 becomes 60. Entries are looked up in the actor's list
 * by the name that nameOf makes, such as atkplus or atkminus.
 */
#include "tests/battle/duel.h"

namespace {

// Points into the actor's own list, so the result holds only until that list changes: look again
// after a step. Null when no entry has the name.
const StatusEntry* find(const Actor& actor, std::string_view name) {
    auto found = std::ranges::find(actor.abn, name, [](const StatusEntry& entry) { return nameOf(entry); });
    return found == actor.abn.end() ? nullptr : &*found;
}

struct Target {
    double STR = 0, INT = 0;
    int lv = 1, atb = 0;
    std::vector<StatusKey> statuses = {};
};

struct Case {
    const char* what;
    double steps;    // that it lasts
    // In every row this is the time times 0.06: above a speed of 5 nothing lengthens or shortens a
    // status.
    double hurried;  // the same at a speed that nobody can follow
    Status kind;
    Abnormal values;
    std::string key;
    Target target = {};
    int rule = 0;
};

TEST(Statuses, LastAsLongAsMindBodyAndElementAllow) {
    const Abnormal weakness = {.time = 10000, .power = -5, .stat = Stat::atk};
    const Abnormal strength = {.time = 10000, .power = 5, .stat = Stat::atk};
    const Abnormal stun = {.time = 2000, .type = StatusType::stun},
                   briefStun = {.time = 1000, .type = StatusType::stun};
    const Abnormal freeze = {.time = 2000, .type = StatusType::freeze};
    const Abnormal burns = {.time = 10000, .type = StatusType::fire, .par = 10};
    const Target wet = {.atb = Attribute::water, .statuses = {{Status::atbReduction, 1}}};
    constexpr int noEnemyBurns = StageRule::strongBuffs;
    const Case cases[] = {
        {"a plain one", 60, 60, Status::noFlinch, {.time = 1000}, "noFlinch"},
        {"a clear mind shakes it off", 540, 600, Status::buff, weakness, "atkminus", {.INT = 400, .lv = 20}},
        {"a poor one does not", 900, 600, Status::buff, weakness, "atkminus", {.lv = 100}},
        {"what helps lasts as long", 600, 600, Status::buff, strength, "atkplus", {.INT = 400, .lv = 20}},
        {"strong ones are stunned for less", 60, 120, Status::stop, stun, "stop", {.STR = 1000}},
        {"but for a moment at least", 6, 60, Status::stop, briefStun, "stop", {.STR = 1000}},
        {"fire melts ice", 60, 120, Status::stop, freeze, "stop", {.atb = Attribute::fire}},
        {"water puts fire out", 150, 600, Status::continuedDamage, burns, "continuedDamagefire", wet},
        {"no enemy burns", 0, 600, Status::continuedDamage, burns, "continuedDamagefire", {}, noEnemyBurns},
    };
    for (const Case& each : cases) {
        // One speed at the limit and one just over it, each with a fresh duel.
        for (auto [speed, steps] : {std::pair(5.0, each.steps), std::pair(5.1, each.hurried)}) {
            SCOPED_TRACE(each.what);
            BattlePlan plan = Duel::plan();
            Fighter& enemy = plan.waves[0][0];
            enemy.STR = each.target.STR;
            enemy.INT = each.target.INT;
            enemy.lv = each.target.lv;
            enemy.atbs = {0, each.target.atb, 0, 0};
            plan.stageRule = each.rule;
            Duel duel(plan);
            duel.battle.setSpeed(speed);
            // These must be there first, because the length is settled when a status is given: it
            // is read below before any step runs.
            for (const StatusKey& status : each.target.statuses)
                duel.scene.setAbnormal(duel.enemy(), status, {.time = 1e6});
            duel.scene.setAbnormal(duel.enemy(), each.kind, each.values);
            const StatusEntry* entry = find(duel.enemy(), each.key);
            ASSERT_TRUE(entry);
            EXPECT_DOUBLE_EQ(entry->time, steps);
            // Even a burn of 0 steps is entered in the list, and needs one step to vanish.
            duel.steps(std::max(1, int(steps)));
            EXPECT_FALSE(find(duel.enemy(), each.key));
        }
    }
}

TEST(Statuses, WeakerBuffsGiveWayAndDebuffsStandBeside) {
    Duel duel(Duel::plan());
    auto give = [&](double power) {
        duel.scene.setAbnormal(duel.hero(), Status::buff, {.time = 1000, .power = power, .stat = Stat::atk});
        return duel.scene.getCharaParams(duel.hero(), Stat::atk);
    };
    // From a base of 100, 50 makes 150, 30 is weaker and changes nothing, and 80 replaces the 50
    // instead of adding to it. The debuff is an entry of its own: 180 - 20 = 160.
    EXPECT_EQ(give(50), 150);
    EXPECT_EQ(give(30), 150);
    EXPECT_EQ(give(80), 180);
    EXPECT_EQ(give(-20), 160);
}

TEST(Statuses, PoisonTakesItsShareAndNeverKills) {
    Duel duel(Duel::plan());
    duel.scene.setAbnormal(duel.enemy(), Status::continuedDamage,
                           {.time = 10000, .type = StatusType::poison, .par = 15});
    duel.steps(600);
    // 15 percent of 1000 health, spread over 600 steps, is 150.
    EXPECT_NEAR(duel.enemy().hp, 850, 1e-6);
    duel.scene.setAbnormal(duel.enemy(), Status::continuedDamage,
                           {.time = 10000, .type = StatusType::poison, .par = 200});
    duel.steps(600);
    EXPECT_GT(duel.enemy().hp, 0);
    EXPECT_LT(duel.enemy().hp, 5);
}

TEST(Statuses, CleansingTakesWhatHarmsButNotWhatTheStageGives) {
    BattlePlan plan = Duel::plan();
    plan.stageRule = StageRule::noRecovery;
    Duel duel(plan);
    Actor& enemy = duel.enemy();
    // With an interval less is better, so here the plus does harm and is taken, while the minus
    // stays.
    for (double power : {50, -50})
        duel.scene.setAbnormal(enemy, Status::buff,
                               {.time = 1e4, .power = power, .stat = Stat::maxatkInterval});
    duel.scene.setAbnormal(enemy, Status::confusion, {.time = 1e4});
    duel.scene.setAbnormal(enemy, Status::noFlinch, {.time = 1e4});
    duel.scene.removeAbnormal(enemy, StatusGroup::debuffs);
    std::vector<std::string> left;
    for (const StatusEntry& entry : enemy.abn)
        left.push_back(nameOf(entry));
    std::ranges::sort(left);
    EXPECT_EQ(left, (std::vector<std::string>{"NoRecovery", "maxatkIntervalminus", "noFlinch"}));
}

TEST(Statuses, FrozenOnesStandUntilTheIceBreaksAndThenRecover) {
    Duel duel(Duel::plan());
    Actor& enemy = duel.enemy();
    // 500 milliseconds are 30 steps: 20 pass, the stun is tried, and 10 more break the ice. The
    // stun would have lasted 300, well past the 40 steps that follow.
    duel.scene.setAbnormal(enemy, Status::stop, {.time = 500, .type = StatusType::freeze});
    int frame = enemy.motion->frame();
    duel.steps(20);
    EXPECT_EQ(enemy.motion->frame(), frame);
    duel.scene.setAbnormal(enemy, Status::stop, {.time = 5000, .type = StatusType::stun});
    duel.steps(10);
    EXPECT_EQ(enemy.motion->name(), "damage") << "the second stop was refused";
    duel.steps(40);
    EXPECT_EQ(enemy.motion->name(), "idle");
    EXPECT_FALSE(enemy.actionMotion);
}

}  // namespace
