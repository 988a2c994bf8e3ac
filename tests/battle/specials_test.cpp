#include "tests/battle/ring.h"

namespace {

void fill(Ring& ring, Actor& actor) { ring.battle.fillGauge(actor); }

TEST(Specials, OfThePartyStopEverybodyElse) {
    Ring ring(Ring::plan());
    Actor &hero = ring.hero(), &enemy = ring.enemy();
    EXPECT_FALSE(ring.battle.callSpecial(hero)) << "his gauge is empty";
    fill(ring, hero);
    ring.scene.setAbnormal(enemy, "noFlinch", {.time = 1000});
    EXPECT_TRUE(ring.battle.callSpecial(hero));
    int frame = enemy.motion->frame();
    ring.steps(10);
    EXPECT_TRUE(ring.battle.isSpecialRunning());
    EXPECT_EQ(enemy.motion->frame(), frame);
    EXPECT_EQ(enemy.abn.front().time, 60);
    ring.steps(20);
    EXPECT_FALSE(ring.battle.isSpecialRunning());
    EXPECT_LT(enemy.abn.front().time, 60);
}

TEST(Specials, OfEnemiesStopTheFightOnlyWhereTheyAreStaged) {
    for (bool isStaged : {false, true}) {
        BattlePlan plan = Ring::plan();
        plan.enemySpecialStaging = isStaged;
        Ring ring(plan);
        fill(ring, ring.enemy());
        EXPECT_TRUE(ring.battle.callSpecial(ring.enemy()));
        EXPECT_EQ(ring.battle.isSpecialRunning(), isStaged);
    }
}

TEST(Specials, FollowEachOtherWithAuto) {
    BattlePlan plan = Ring::plan(2);
    plan.auto_ = true;
    Ring ring(plan);
    fill(ring, ring.hero(1));
    fill(ring, ring.hero(2));
    ring.battle.callSpecial(ring.hero(1));
    EXPECT_EQ(ring.hero(1).motion->name(), "a.skill");
    EXPECT_EQ(ring.hero(2).motion->name(), "a.skill");
}

TEST(Specials, KeepTheFightFromItsEndUntilTheyAreOver) {
    Ring ring(Ring::plan());
    fill(ring, ring.hero());
    ring.battle.callSpecial(ring.hero());
    ring.strike(ring.hero(), ring.enemy(), 5000);
    EXPECT_TRUE(ring.battle.isDecided());
    EXPECT_EQ(ring.battle.outcome().end, BattleEnd::none);
    ring.steps(30);
    EXPECT_EQ(ring.battle.outcome().end, BattleEnd::won);
}

TEST(Specials, CannotBeginOnTheWayToTheNextWave) {
    Ring ring(Ring::plan(1, 1, 2));
    ring.strike(ring.hero(), ring.enemy(), 5000);
    ring.steps(2);
    fill(ring, ring.hero());
    EXPECT_FALSE(ring.battle.callSpecial(ring.hero()));
    EXPECT_TRUE(ring.battle.moveOn());
    EXPECT_FALSE(ring.battle.callSpecial(ring.hero()));
}

TEST(Specials, ThatAreInterceptedAreBrokenOff) {
    Ring ring(Ring::plan());
    fill(ring, ring.hero());
    ring.battle.callSpecial(ring.hero());
    ring.scene.setAbnormal(ring.hero(), "skillIntercept", {.time = 1000});
    ring.steps(2);
    EXPECT_FALSE(ring.battle.isSpecialRunning());
    EXPECT_EQ(ring.hero().motion->name(), "damage");
}

}  // namespace
