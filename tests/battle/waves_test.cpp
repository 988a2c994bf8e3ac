/*
 * Plays fights across their waves: how a party lines up, what it carries into the next wave, how a
 * fight ends or is continued, and which plans are refused. Most tests strike until a side has
 * fallen, run steps and read the battle's outcome. A new wave or a continued one is entered by one
 * step and then begin, and only after both are the fighters looked at.
 */
#include "tests/battle/duel.h"
#include "tests/faults.h"

namespace {

struct Stand {
    double x, y, goal, interval;
    bool operator==(const Stand&) const = default;
    // GoogleTest finds this by the type of its argument and prints the four numbers when a
    // comparison fails.
    friend void PrintTo(const Stand& stand, std::ostream* out) {
        *out << stand.x << "," << stand.y << " to " << stand.goal << " in " << stand.interval;
    }
};

std::vector<Stand> formationOf(std::vector<std::string> weapons) {
    BattlePlan plan = Duel::plan(int(weapons.size()));
    for (std::size_t i = 0; i < weapons.size(); i++) {
        plan.party[i].figure.kind.weaponType = weapons[i];
        // Every weapon gets the same motions, so that only its name can make a difference.
        plan.motions[weapons[i]] = Duel::motions();
    }
    // No step is run, so x is still where they come in, 190 to 210 short of the goal.
    Duel duel(plan, false);
    std::vector<Stand> stands;
    for (const Actor* actor : duel.battle.party())
        stands.push_back({actor->x, actor->y, actor->startXpos, actor->atkInterval});
    return stands;
}

TEST(Waves, PartiesFormUpByTheirWeapons) {
    EXPECT_EQ(formationOf({"knuckle", "sword", "bow"}),
              (std::vector<Stand>{{-73, 240, 117, 100}, {-131, 240, 59, 100}, {-178, 240, 29, 100}}));
    // Two of a kind share the goal 101.5 but stand 40 apart in y, and the second has the longer
    // interval, 140 instead of 100.
    EXPECT_EQ(formationOf({"sword", "sword"}),
              (std::vector<Stand>{{-98.5, 220, 101.5, 100}, {-108.5, 260, 101.5, 140}}));
    EXPECT_EQ(formationOf({"bow"}), (std::vector<Stand>{{-118, 240, 89, 100}}));
}

TEST(Waves, GoOnWithWhatIsLeftOfHealthAndWithoutTheFallen) {
    BattlePlan plan = Duel::plan(2, 1, 2);
    plan.party[0].hpRecover = 10;
    plan.party[0].energyRecover = 100;
    Duel duel(plan);
    // A blow of 510 takes 500, and one of 310 takes 300 further down.
    duel.strike(duel.enemy(), duel.hero(1), 510);
    duel.strike(duel.enemy(), duel.hero(2), 5000);
    // Read before the winning blow, so that whatever this blow brings him is part of the sum
    // below.
    double energy = duel.hero(1).energy;
    duel.strike(duel.hero(1), duel.enemy(), 5000);
    EXPECT_FALSE(duel.battle.callSpecial(duel.hero(1)));
    duel.steps(600);
    EXPECT_EQ(duel.battle.wave(), 1) << "it waits for the player";
    EXPECT_EQ(duel.battle.timeLeft(), 90) << "and so does the clock";

    EXPECT_TRUE(duel.battle.moveOn());
    duel.steps(1);
    duel.begin();
    EXPECT_EQ(duel.battle.wave(), 2);
    EXPECT_EQ(duel.hero(1).hp, 500 + 3);
    EXPECT_EQ(duel.hero(1).energy, energy + 100 + 15 + 75);
    EXPECT_FALSE(duel.hero(2).aliveFlag);
    EXPECT_EQ(duel.battle.outcome().survivorStars, 2);
}

TEST(Waves, AreWonWhenBothSidesFallTogetherAndLostWhenTimeIsUp) {
    Duel both(Duel::plan());
    // No step is called between the two blows, so neither side is seen to fall first.
    both.scene.attackFunc(both.hero(), {&both.enemy()}, 5000, 'p', 0);
    both.strike(both.enemy(), both.hero(), 5000);
    EXPECT_EQ(both.battle.outcome().end, BattleEnd::won);

    for (bool doesTimeWin : {false, true}) {
        BattlePlan plan = Duel::plan();
        plan.timeLimit = 2;
        plan.doesTimeWin = doesTimeWin;
        Duel late(plan);
        // Two seconds are 120 steps: the fight lasts through the last of them and ends with the
        // next.
        late.steps(120);
        EXPECT_EQ(late.battle.outcome().end, BattleEnd::none);
        late.steps(1);
        EXPECT_EQ(late.battle.outcome().end, doesTimeWin ? BattleEnd::won : BattleEnd::timeUp);
    }
}

TEST(Waves, ContinueRaisesThePartyAndLeavesTheEnemiesAsTheyAre) {
    BattlePlan plan = Duel::plan(1, 2);
    plan.waves[0][1].gold = 7;
    plan.canContinue = true;
    Duel duel(plan);
    duel.strike(duel.hero(), duel.enemy(1), 310);
    duel.strike(duel.hero(), duel.enemy(2), 5000);
    // Free to act, so that its standing still below comes from the pause and not from this flag.
    duel.enemy(1).noAction = false;
    duel.strike(duel.enemy(1), duel.hero(), 5000);
    double x = duel.enemy(1).x;
    duel.steps(100);
    EXPECT_EQ(duel.hero().alpha, 0) << "he falls while the player decides";
    EXPECT_EQ(std::pair(duel.enemy(1).x, duel.enemy(1).motion->name()),
              std::pair(x, std::string_view("idle")));
    EXPECT_EQ(duel.battle.timeLeft(), 90);
    EXPECT_EQ(duel.battle.outcome().end, BattleEnd::none);

    duel.battle.continueFight();
    duel.steps(1);
    duel.begin();
    EXPECT_EQ(duel.battle.wave(), 1);
    EXPECT_EQ(duel.hero().hp, 1000);
    EXPECT_EQ(duel.hero().energy, 1000);
    EXPECT_EQ(duel.enemy(1).hp, 700);
    duel.strike(duel.hero(), duel.enemy(1), 5000);
    // Both enemies count under one kind, 20001: one fell before the hero was raised and one after.
    EXPECT_EQ(duel.battle.outcome().killTally.at(20001), 2) << "who fell before is not counted again";
    EXPECT_EQ(duel.battle.outcome().goldEarned, 7);
}

TEST(Waves, SomeFightsAreMeantToBeLost) {
    for (int rule : {99, 100}) {
        SCOPED_TRACE(rule);
        BattlePlan plan = Duel::plan(1, 2, 3);
        plan.stageRule = rule;
        // With this the waves follow each other without a call of moveOn.
        plan.isAuto = true;
        Duel duel(plan);
        for (int wave = 1; wave <= 2; wave++) {
            for (int i : {1, 2})
                duel.strike(duel.hero(), duel.enemy(i), 5000);
            duel.steps(1);
            duel.begin();
        }
        duel.strike(duel.hero(), duel.enemy(2), 5000);
        duel.strike(duel.hero(), duel.enemy(1), 50000);
        EXPECT_EQ(duel.enemy(1).hp, 1) << "the first of the last wave can't fall";
        duel.steps(118);
        EXPECT_EQ(duel.battle.outcome().end, BattleEnd::none);
        duel.steps(1);
        // Both rules keep the first enemy at 1, but only 100 then ends the fight as lost.
        EXPECT_EQ(duel.battle.outcome().end, rule == 100 ? BattleEnd::lost : BattleEnd::none);
    }
}

TEST(Waves, FightsThatCannotBeFoughtSayWhyBeforeTheyBegin) {
    mayReport("a fight was broken off");
    struct Case {
        // Breaks one thing in a plan that is otherwise good, so the message can have no other
        // cause.
        std::function<void(BattlePlan&)> spoil;
        const char* message;
    };
    const Case cases[] = {
        {[](BattlePlan& plan) { plan.party.clear(); }, "nobody is in the party"},
        {[](BattlePlan& plan) { plan.waves.clear(); }, "there is nobody to fight"},
        {[](BattlePlan& plan) { plan.waves[0].clear(); }, "nobody stands in wave 1"},
        {[](BattlePlan& plan) { plan.timeLimit = 0; }, "the fight has no time limit"},
    };
    for (const Case& each : cases) {
        BattlePlan plan = Duel::plan();
        each.spoil(plan);
        Duel duel(plan);
        // No step is run: the plan is judged while the battle is set up.
        EXPECT_TRUE(duel.battle.isOver());
        EXPECT_EQ(duel.battle.outcome().end, BattleEnd::broken);
        EXPECT_EQ(duel.battle.outcome().message, each.message);
    }
}

}  // namespace
