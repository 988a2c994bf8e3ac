/*
 * Asks the scene whom and which shots a hero can reach for each Whom, first with a clear head and
 * then confused. Confusion swaps the two sides in every row, even for players and enemies. Both
 * passes share one duel and no step is run between them.
 */
#include "tests/battle/duel.h"

namespace {

// Keeps the order of the list, so the tests also check that the higher index comes first.
std::string namesOf(const std::vector<Actor*>& actors) {
    std::string names;
    for (const Actor* actor : actors)
        names += (actor->type == Side::player ? "P" : "E") + std::to_string(actor->index);
    return names;
}

// Both sides have one who shoots: the hero's arrow stands at 1, the enemy's at 2.
TEST(Targets, AreOfTheSideThatIsMeantUnlessTheFighterIsConfused) {
    struct Case {
        Whom whom;
        const char *fighters, *confused;
        double shot, confusedShot;
    };
    constexpr Case cases[] = {
        {Whom::opponents, "E2E1", "P2P1", 2, 1}, {Whom::allies, "P2P1", "E2E1", 1, 2},
        {Whom::players, "P2P1", "E2E1", 1, 2},   {Whom::enemies, "E2E1", "P2P1", 2, 1},
        {Whom::target, "E2E1", "P2P1", 2, 1},
    };
    Duel duel(Duel::plan(2, 2));
    for (Actor* owner : {&duel.hero(), &duel.enemy()}) {
        StagePicture& shot = duel.scene.add({});
        // The place serves as a mark by which the shot's owner is told below.
        shot.x = owner->type == Side::player ? 1 : 2;
        duel.scene.moveFunc(*owner, shot, {.hits = Shot::Hits::nothing, .way = Shot::Way::stop});
    }
    Actor& hero = duel.hero();
    for (bool isConfused : {false, true}) {
        // Never taken away again, so the clear pass has to come first.
        if (isConfused) duel.scene.setAbnormal(hero, Status::confusion, {.time = 1e6});
        for (const Case& each : cases) {
            SCOPED_TRACE(std::to_string(int(each.whom)) + (isConfused ? ", confused" : ""));
            EXPECT_EQ(namesOf(duel.scene.getInRangeTarget(hero, each.whom, Shape::all)),
                      isConfused ? each.confused : each.fighters);
            auto shots = duel.scene.getInRangeShots(hero, each.whom);
            ASSERT_EQ(shots.size(), 1U);
            EXPECT_EQ(shots[0]->x, isConfused ? each.confusedShot : each.shot);
        }
        // A target that is named outright is kept, confused or not, but the shape still sifts it.
        EXPECT_EQ(namesOf(duel.scene.getInRangeTarget(hero, Whom::target, Shape::all, &duel.hero(2))), "P2");
        EXPECT_EQ(namesOf(duel.scene.getInRangeTarget(hero, Whom::target, Shape::females, &duel.hero(2))),
                  "");
    }
}

}  // namespace
