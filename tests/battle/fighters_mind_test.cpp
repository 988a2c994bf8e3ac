#include "tests/battle/duel.h"

namespace {

// The one in front may not go further left, the one behind can't reach the hero from further right, and they
// stand in each other's way.
TEST(FightersMind, WhoeverFindsNoBetterPlaceStrikesFromWhereHeStands) {
    BattlePlan plan = Duel::plan(1, 2);
    plan.waves[0][0].range = 100;
    plan.waves[0][1].range = 85;
    Duel duel(plan);
    duel.hero().x = 30;
    for (int i : {1, 2}) {
        Actor& enemy = duel.enemy(i);
        enemy.x = 107 + 22 * i;
        enemy.y = duel.hero().y;
        enemy.noAction = false;
    }
    duel.steps(15 * fps);
    for (int i : {1, 2})
        EXPECT_GE(duel.enemy(i).energy, 3 * MAX_ENERGY / 10) << "a tenth for each blow";
}

}  // namespace
