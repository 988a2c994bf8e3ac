#include "tests/battle/ring.h"

namespace {

const StatusEntry* find(const Actor& actor, std::string_view key) {
    auto found = std::ranges::find(actor.abn, key, &StatusEntry::key);
    return found == actor.abn.end() ? nullptr : &*found;
}

struct Case {
    const char* what;
    double steps;  // that it lasts
    std::string kind;
    Abnormal values;
    std::string key;
    double STR = 0, INT = 0;
    int lv = 1, atb = 0, rule = 0;
    std::vector<std::string> before = {};
};

TEST(Statuses, LastAsLongAsMindBodyAndElementAllow) {
    const Case cases[] = {
        {"a plain one", 60, "noFlinch", {.time = 1000}, "noFlinch"},
        {"a clear mind shakes it off",
         540,
         "buff",
         {.time = 10000, .power = -5, .name = "atk"},
         "atkminus",
         0,
         400,
         20},
        {"a poor one does not",
         900,
         "buff",
         {.time = 10000, .power = -5, .name = "atk"},
         "atkminus",
         0,
         0,
         100},
        {"what helps is never shortened",
         600,
         "buff",
         {.time = 10000, .power = 5, .name = "atk"},
         "atkplus",
         0,
         400,
         20},
        {"strong ones are stunned for less", 60, "stop", {.time = 2000, .type = "stun"}, "stop", 1000},
        {"but for a moment at least", 6, "stop", {.time = 1000, .type = "stun"}, "stop", 1000},
        {"fire melts ice", 60, "stop", {.time = 2000, .type = "freeze"}, "stop", 0, 0, 1, 1},
        {"water puts fire out",
         150,
         "continuedDamage",
         {.time = 10000, .type = "fire", .par = 10},
         "continuedDamagefire",
         0,
         0,
         1,
         2,
         0,
         {"atbReduction_1"}},
        {"no enemy burns under this rule",
         0,
         "continuedDamage",
         {.time = 10000, .type = "fire", .par = 10},
         "continuedDamagefire",
         0,
         0,
         1,
         0,
         210},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        BattlePlan plan = Ring::plan();
        Fighter& enemy = plan.waves[0][0];
        enemy.STR = each.STR;
        enemy.INT = each.INT;
        enemy.lv = each.lv;
        enemy.atbs = {0, each.atb, 0, 0};
        plan.stageRule = each.rule;
        Ring ring(plan);
        for (const std::string& status : each.before)
            ring.scene.setAbnormal(ring.enemy(), status, {.time = 1e6});
        ring.scene.setAbnormal(ring.enemy(), each.kind, each.values);
        const StatusEntry* entry = find(ring.enemy(), each.key);
        ASSERT_TRUE(entry);
        EXPECT_DOUBLE_EQ(entry->time, each.steps);
        ring.steps(std::max(1, int(each.steps)));
        EXPECT_FALSE(find(ring.enemy(), each.key));
    }
}

TEST(Statuses, WeakerBuffsGiveWayAndDebuffsStandBeside) {
    Ring ring(Ring::plan());
    auto give = [&](double power) {
        ring.scene.setAbnormal(ring.hero(), "buff", {.time = 1000, .power = power, .name = "atk"});
        return ring.scene.getCharaParams(ring.hero(), Stat::atk);
    };
    EXPECT_EQ(give(50), 150);
    EXPECT_EQ(give(30), 150);
    EXPECT_EQ(give(80), 180);
    EXPECT_EQ(give(-20), 160);
}

TEST(Statuses, PoisonTakesItsShareAndNeverKills) {
    Ring ring(Ring::plan());
    ring.scene.setAbnormal(ring.enemy(), "continuedDamage", {.time = 10000, .type = "poison", .par = 15});
    ring.steps(600);
    EXPECT_NEAR(ring.enemy().hp, 850, 1e-6);
    ring.scene.setAbnormal(ring.enemy(), "continuedDamage", {.time = 10000, .type = "poison", .par = 200});
    ring.steps(600);
    EXPECT_GT(ring.enemy().hp, 0);
    EXPECT_LT(ring.enemy().hp, 5);
}

TEST(Statuses, CleansingTakesWhatHarmsButNotWhatTheStageGives) {
    BattlePlan plan = Ring::plan();
    plan.stageRule = 23;
    Ring ring(plan);
    Actor& enemy = ring.enemy();
    for (double power : {50, -50})
        ring.scene.setAbnormal(enemy, "buff", {.time = 1e4, .power = power, .name = "maxatkInterval"});
    ring.scene.setAbnormal(enemy, "confusion", {.time = 1e4});
    ring.scene.setAbnormal(enemy, "noFlinch", {.time = 1e4});
    ring.scene.removeAbnormal(enemy, true);
    std::vector<std::string> left;
    for (const StatusEntry& entry : enemy.abn)
        left.push_back(entry.key);
    std::ranges::sort(left);
    EXPECT_EQ(left, (std::vector<std::string>{"NoRecovery", "maxatkIntervalminus", "noFlinch"}));
}

TEST(Statuses, FrozenOnesStandUntilTheIceBreaksAndThenRecover) {
    Ring ring(Ring::plan());
    Actor& enemy = ring.enemy();
    ring.scene.setAbnormal(enemy, "stop", {.time = 500, .type = "freeze"});
    int frame = enemy.motion->frame();
    ring.steps(20);
    EXPECT_EQ(enemy.motion->frame(), frame);
    ring.scene.setAbnormal(enemy, "stop", {.time = 5000, .type = "stun"});
    ring.steps(10);
    EXPECT_EQ(enemy.motion->name(), "damage") << "the second stop was refused";
    ring.steps(40);
    EXPECT_EQ(enemy.motion->name(), "idle");
    EXPECT_FALSE(enemy.actionMotion);
}

}  // namespace
