/*
 * Follows specials from the call to their end: who may begin one, whom it stops, and what breaks
 * it off. The tests fill a gauge, call the special through the battle, go on by steps and compare
 * the state of the battle and of the actors. The gauge has to be filled before the call, or the
 * battle refuses it.
 */
#include "battle/skills/preparation.h"
#include "battle/skills/stagecraft.h"
#include "tests/battle/duel.h"

namespace {

void fill(Duel& duel, Actor& actor) { duel.battle.fillGauge(actor); }

TEST(Specials, OfThePartyStopEverybodyElse) {
    Duel duel(Duel::plan());
    Actor &hero = duel.hero(), &enemy = duel.enemy();
    EXPECT_FALSE(duel.battle.callSpecial(hero)) << "his gauge is empty";
    fill(duel, hero);
    duel.scene.setAbnormal(enemy, Status::noFlinch, {.time = 1000});
    EXPECT_TRUE(duel.battle.callSpecial(hero));
    // Taken after the call, as the frame in which the enemy should be frozen.
    int frame = enemy.motion->frame();
    duel.steps(10);
    EXPECT_TRUE(duel.battle.isSpecialRunning());
    EXPECT_EQ(enemy.motion->frame(), frame);
    // The time of 1000 was turned into 60 frames, and ten steps have used up none of them. They
    // begin to run only when the special is over.
    EXPECT_EQ(enemy.abn.front().time, 60);
    duel.steps(20);
    EXPECT_FALSE(duel.battle.isSpecialRunning());
    EXPECT_LT(enemy.abn.front().time, 60);
}

TEST(Specials, OfEnemiesStopTheFightOnlyWhereTheyAreStaged) {
    for (bool isStaged : {false, true}) {
        BattlePlan plan = Duel::plan();
        plan.enemySpecialStaging = isStaged;
        Duel duel(plan);
        fill(duel, duel.enemy());
        // The call succeeds both times; staging decides only whether the fight stands still for
        // it.
        EXPECT_TRUE(duel.battle.callSpecial(duel.enemy()));
        EXPECT_EQ(duel.battle.isSpecialRunning(), isStaged);
    }
}

TEST(Specials, BreakOffWhatAnEnemyPrepares) {
    mayReport("missing character data: sizes");  // of the dial above his head
    struct Case {
        const char* blow;
        Slot slot;
        bool isCritical, goesOn, isStunned;
    };
    // A plain blow changes nothing, a critical one breaks the preparation off, and one of the
    // special also stuns.
    for (auto [blow, slot, isCritical, goesOn, isStunned] :
         {Case{"plain", Slot::attack, false, true, false}, Case{"critical", Slot::attack, true, false, false},
          Case{"special", Slot::special, false, false, true}}) {
        BattlePlan plan = Duel::plan();
        plan.party[0].atkCritical = isCritical ? 750 : 0;
        auto motions = std::make_shared<MotionSet>(*Duel::motions());
        // The deed comes only at frame 80, so it cannot be what ends the preparation within the 8
        // steps below.
        motions->add({.name = "skill1", .lastFrame = 90, .keys = 2, .actions = {{80, 2}}});
        plan.motions["dummy"] = motions;
        Duel duel(plan);
        Actor &hero = duel.hero(), &enemy = duel.enemy();
        duel.scene.changeMotion(enemy, "skill1");
        prepare({duel.scene, enemy, &hero, 1, Slot::second}, enemy, 2);
        // Somebody's special is on; only its own blows count.
        fill(duel, hero);
        duel.battle.callSpecial(hero);
        // The slot marks whose blow it is: all three fall while a special runs, but only the last
        // belongs to it.
        strike({duel.scene, hero, &enemy, 1, slot}, {&enemy}, 200);
        duel.steps(8);
        EXPECT_EQ(isPreparing(enemy), goesOn) << blow;
        EXPECT_EQ(duel.scene.checkAbn(enemy, Status::stop), isStunned) << blow;
        // Actors are sorted out first, since only pictures may be cast to StagePicture. The
        // picture has to appear exactly when the preparation was broken off.
        bool wonders = std::ranges::any_of(duel.battle.stage(), [](StageObject* object) {
            return !asActor(object) && static_cast<StagePicture*>(object)->run.prefix.ends_with("forgotten");
        });
        EXPECT_EQ(wonders, !goesOn) << blow;
    }
}

TEST(Specials, FollowEachOtherWithAuto) {
    BattlePlan plan = Duel::plan(2);
    plan.isAuto = true;
    Duel duel(plan);
    fill(duel, duel.hero(1));
    fill(duel, duel.hero(2));
    duel.battle.callSpecial(duel.hero(1));
    EXPECT_EQ(duel.hero(1).motion->name(), "a.skill");
    // Only the first was called, and no step lies between: the call itself takes the second along.
    EXPECT_EQ(duel.hero(2).motion->name(), "a.skill");
}

TEST(Specials, KeepTheFightFromItsEndUntilTheyAreOver) {
    Duel duel(Duel::plan());
    fill(duel, duel.hero());
    duel.battle.callSpecial(duel.hero());
    duel.strike(duel.hero(), duel.enemy(), 5000);
    EXPECT_TRUE(duel.battle.isDecided());
    // The enemy is dead and the fight decided, but the outcome is held back until the special has
    // run out.
    EXPECT_EQ(duel.battle.outcome().end, BattleEnd::none);
    duel.steps(30);
    EXPECT_EQ(duel.battle.outcome().end, BattleEnd::won);
}

TEST(Specials, CannotBeginOnTheWayToTheNextWave) {
    Duel duel(Duel::plan(1, 1, 2));
    duel.strike(duel.hero(), duel.enemy(), 5000);
    duel.steps(2);
    // With a full gauge, a refusal can come only from the state of the fight. It holds both before
    // and after moveOn.
    fill(duel, duel.hero());
    EXPECT_FALSE(duel.battle.callSpecial(duel.hero()));
    EXPECT_TRUE(duel.battle.moveOn());
    EXPECT_FALSE(duel.battle.callSpecial(duel.hero()));
}

TEST(Specials, ThatAreInterceptedAreBrokenOff) {
    Duel duel(Duel::plan());
    fill(duel, duel.hero());
    duel.battle.callSpecial(duel.hero());
    duel.scene.setAbnormal(duel.hero(), Status::skillIntercept, {.time = 1000});
    // The special is broken off by the steps, not by the status alone, so the checks have to wait
    // for them.
    duel.steps(2);
    EXPECT_FALSE(duel.battle.isSpecialRunning());
    EXPECT_EQ(duel.hero().motion->name(), "damage");
}

}  // namespace
