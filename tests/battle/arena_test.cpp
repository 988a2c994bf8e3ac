/*
 * Fights out battles without a screen and checks what must hold whatever the dice say. Most plans
 * are drawn from a seed, so a failure can be repeated from the number it reports. The fights are
 * stepped until they are over, or two are stepped side by side and compared. The last test lets a
 * beginner play the first stages one after another, each fight's outcome deciding what he can
 * enter next.
 */
#include "arena/contest.h"
#include "arena/drawn_fight.h"
#include "arena/traveller.h"
#include "battle/stage.h"
#include "engine/files.h"
#include "tools/folders.h"

#include <gtest/gtest.h>

namespace {

class Arena : public testing::Test {
protected:
    // Members are built before this body runs, so content is read before the folders are set and
    // can't depend on them.
    Arena() { setFolders({{}, outputFolder() / "app", {}}); }

    localserver::Content content{contentFolder()};
};

// `build/arena N SEED` fights many more.
TEST_F(Arena, HundredsOfDrawnFightsHoldWhatMustAlwaysHold) {
    for (std::uint64_t seed = 1; seed <= 300; seed++)
        ASSERT_EQ(contest(content, seed, nullptr, seed % 16 == 0), "") << "arena 1 " << seed;
}

TEST_F(Arena, FightsComeOutTheSameFromTheirRecordedDraws) {
    for (std::uint64_t seed = 1; seed <= 20; seed++) {
        SCOPED_TRACE(seed);
        BattlePlan plan = drawFight(content, seed);
        plan.isAuto = true;
        plan.canContinue = false;
        plan.keepsDraws = true;
        Battle first(plan);
        while (!first.isOver())
            first.step();

        // With another seed the second fight can come out the same only by way of the recorded
        // draws, and it may not make up any that are lacking.
        plan.seed++;
        plan.draws = first.outcome().draws;
        plan.drawsMustSuffice = true;
        Battle again(plan);
        while (!again.isOver())
            again.step();
        EXPECT_EQ(again.outcome().end, first.outcome().end) << again.outcome().message;
        EXPECT_EQ(again.steps(), first.steps());
        EXPECT_EQ(again.outcome().damagePlayer, first.outcome().damagePlayer);
        EXPECT_EQ(again.outcome().damageEnemy, first.outcome().damageEnemy);
    }
}

TEST_F(Arena, PausesAndScenesChangeNothing) {
    BattlePlan plan = drawFight(content, 3);
    plan.isAuto = true;
    plan.canContinue = false;
    Battle steady(plan), interrupted(plan);
    while (!steady.isOver()) {
        steady.step();
        // Both take the same step, then each seventh time only this one is disturbed. The steps it
        // is given while paused or held must not count, or the next checksum would differ.
        interrupted.step();
        ASSERT_EQ(interrupted.checksum(), steady.checksum()) << "step " << steady.steps();
        if (steady.steps() % 7) continue;
        interrupted.pause();
        if (interrupted.mode() == FightMode::paused) interrupted.step();
        interrupted.resume();
        interrupted.hold();
        interrupted.step();
        interrupted.release();
    }
}

}  // namespace

// `build/campaign` plays on to the end.
TEST_F(Arena, AnybodyWinsTheFirstThreeStages) {
    for (unsigned seed = 1; seed <= 5; seed++) {
        Traveller beginner(seed);
        for (int stage : {21, 31, 41}) {
            ASSERT_EQ(beginner.nextStage(), stage);
            Battle battle(beginner.enter(stage));
            while (!battle.isOver())
                battle.step();
            EXPECT_EQ(battle.outcome().end, BattleEnd::won) << "stage " << stage << ", player " << seed;
            // The fight's steps are turned into whole seconds. What he takes away here opens the
            // next stage of the list.
            beginner.leave(battle.outcome(), int(battle.steps() / fps));
        }
    }
}
