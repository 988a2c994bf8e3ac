// Fights that several players share: all of them see the same, whatever their lines are like and whatever
// somebody says.
#include "battle/coop/lockstep.h"

#include "arena/coop_trial.h"
#include "arena/drawn_fight.h"
#include "battle/recorded_random.h"
#include "engine/files.h"
#include "tools/folders.h"

#include <gtest/gtest.h>

namespace {

// Plays shared fights frame by frame and checks that the members see the same. In a pair, each
// side owns a battle built from the same plan and a lockstep that drives it, and whatever one side
// sends is handed straight to both. Tests step the two together or one alone, so a silent player
// is simply one who isn't stepped, and they call receive() themselves to put words in somebody's
// mouth. Both sides must exist before open(). The parametrized test leaves the pair aside and lets
// tryTogether play whole fights.
const localserver::Content& content() {
    static const localserver::Content all(contentFolder());
    return all;
}

class SharedFights : public testing::Test {
protected:
    SharedFights() { setFolders({{}, outputFolder() / "app", {}}); }
};

// A host and his guest; messages arrive at once and in order.
class Pair : public SharedFights {
protected:
    static constexpr int host = 12, guest = 57;

    struct Side {
        Side(Pair& pair, int self)
            : battle(pair.plan()),
              lockstep(battle, {{{host, 10001}, {guest, 10002}}, self, host},
                       {.send =
                            [&pair, self](const Value& message) {
                                // Sending calls receive() on both sides at once, the sender's
                                // included, so both work from one sequence of messages. It goes
                                // through both pointers of the pair, so nothing may be sent while
                                // the sides are still being built.
                                pair.said.push_back(message);
                                pair.one->lockstep.receive(self, message);
                                pair.other->lockstep.receive(self, message);
                            },
                        .leaveRoom = {},
                        .setHost = {},
                        .onWait = {},
                        .onAlone = {},
                        .onStamp = {}}) {}
        // Must stay above lockstep: members are built in the order of their declaration, and the
        // lockstep is handed this battle.
        Battle battle;
        Lockstep lockstep;
    };

    // The sides are made in the body because plan() reads health_, which is declared after them
    // and would still be unset if they were made in the initializer list.
    explicit Pair(double health = 1e6) : health_(health) {
        one = std::make_unique<Side>(*this, host);
        other = std::make_unique<Side>(*this, guest);
        one->lockstep.open();
    }
    // Takes the first seed whose fight has two heroes or more and no stage rule, then cuts the
    // party to two. Each side calls this for itself, so their battles agree only while drawFight
    // gives the same fight for the same seed.
    BattlePlan plan() const {
        for (std::uint64_t seed = 1;; seed++) {
            BattlePlan drawn = drawFight(content(), seed);
            if (drawn.party.size() < 2 || drawn.stageRule) continue;
            drawn.party.resize(2);
            drawn.isShared = true;
            drawn.isAuto = drawn.canContinue = false;
            drawn.timeLimit = 3599;
            for (Fighter& hero : drawn.party)
                hero.hp = hero.maxhp = health_;
            return drawn;
        }
    }
    // The host goes first, so what he sends in a step has reached the guest before the guest takes
    // his own.
    void steps(int count) {
        for (int i = 0; i < count; i++) {
            one->lockstep.step();
            other->lockstep.step();
        }
    }

    std::vector<Value> said;
    std::unique_ptr<Side> one, other;

private:
    const double health_;
};

class WeakPair : public Pair {
protected:
    WeakPair() : Pair(1) {}
};

}  // namespace

// Three fights each, so that several processes share them.
class SharedFightsOnBadLines : public SharedFights, public testing::WithParamInterface<int> {};
// Each number is the first of three seeds: 4 plays 4, 5 and 6, and all four together cover 1 to 12
// without overlap. The gaps must match the 3 in the loop below.
INSTANTIATE_TEST_SUITE_P(From, SharedFightsOnBadLines, testing::Values(1, 4, 7, 10));

TEST_P(SharedFightsOnBadLines, FiveMembersSeeTheSameFight) {
    CoopTrial trial;
    for (int seed = GetParam(); seed < GetParam() + 3; seed++)
        EXPECT_EQ(tryTogether(content(), seed, trial), "") << "seed " << seed;
    // The trial adds up over the three fights. These floors keep the test from passing on fights
    // in which hardly anything happened.
    EXPECT_GT(trial.frames, 10000u);
    EXPECT_GT(trial.specials, 20);
    EXPECT_GT(trial.handOvers, 0);
}

TEST_F(Pair, TheGuestFollowsTenFramesBehind) {
    steps(200);
    ASSERT_TRUE(one->lockstep.isRunning() && other->lockstep.isRunning());
    EXPECT_FALSE(one->lockstep.isMissing(*one->battle.party()[1]));
    EXPECT_FALSE(other->lockstep.isMissing(*other->battle.party()[0]));
    EXPECT_NEAR(one->lockstep.frame() - other->lockstep.frame(), 10, 1);
    int frame = other->lockstep.frame();
    // From here the guest is stepped alone: after 30 steps he stands still, after 90 he calls the
    // host silent, and after 690 he has gone on by himself.
    for (int i = 0; i < 30; i++)
        other->lockstep.step();
    EXPECT_LE(other->lockstep.frame(), frame + 1) << "he waits for word of the host";
    EXPECT_FALSE(other->lockstep.isHostSilent()) << "a short breath is nothing to speak of";
    for (int i = 0; i < 60; i++)
        other->lockstep.step();
    EXPECT_TRUE(other->lockstep.isHostSilent());
    for (int i = 0; i < 600; i++)
        other->lockstep.step();
    EXPECT_TRUE(other->lockstep.isAlone()) << "but not for ever";
    steps(50);
    EXPECT_GT(other->lockstep.frame(), frame + 40);
}

TEST_F(Pair, TheHostsDrawsHoldForAll) {
    steps(1500);
    EXPECT_EQ(other->lockstep.fight().differences(), 0);
    auto last =
        std::find_if(said.rbegin(), said.rend(), [](const Value& message) { return message.has("rs"); });
    ASSERT_NE(last, said.rend());
    // Both fields hold JSON as text, so they are parsed a second time. The key names the range of
    // a draw: 1.100 belongs to draw(1, 100).
    Value draws = Value::parse((*last)["rs"].text("")), counts = Value::parse((*last)["ri"].text(""));
    EXPECT_EQ(draws["1.100"].size(), std::size_t(counts["1.100"].whole())) << "in the first wave";

    // A device whose own chance has gone astray.
    RecordedRandom astray(99, {}, false), host(1, {}, false);
    astray.beginSharedWave();
    host.beginSharedWave();
    for (int i = 0; i < 100; i++)
        host.draw(1, 100), host.draw(1, 20);
    // The host drew from 100 and then 20, this device draws from 20 and then 100. The results
    // still match because each range has its own list.
    astray.follow(host.ofWave());
    for (int i = 0; i < 100; i++)
        astray.draw(1, 20), astray.draw(1, 100);
    EXPECT_EQ(astray.ofWave(), host.ofWave());
    astray.follow({{"1.5", {7}}});
    EXPECT_LE(astray.draw(1, 5), 5) << "nothing that can't be drawn";
}

TEST_F(Pair, NobodyObeysWhoeverIsNotTheHost) {
    steps(200);
    Lockstep& member = one->lockstep;
    Value wish = Value::object({{"cs", "[{\"index\":1},{\"index\":99},{\"index\":-5}]"}, {"wave", 1}});
    const Value forged[] = {
        wish,  // another one's hero
        Value::object({{"tr", "[12]"}}),
        Value::object({{"roomDelete", 1}, {"mid", host}}),
        Value::object({{"ch", guest}, {"chl", "{}"}}),
        Value::object({{"did", "[{\"cid\":\"12_10001\",\"frame\":" + std::to_string(member.frame() + 5) +
                                   ",\"vs\":true}]"},
                       {"tf", 100000}}),
        Value::object({{"rl", "[{\"mid\":12,\"wave\":1}]"}, {"wave", 1}}),
        Value::object(
            {{"ss", "no list"}, {"hpDataList", 5}, {"tf", "x"}, {"nw", Value::list()}, {"ai", true}}),
    };
    // The host hears these from a real member who isn't the host, the guest from 99, who isn't in
    // the fight at all.
    for (const Value& message : forged) {
        member.receive(guest, message);
        other->lockstep.receive(99, message);
    }
    steps(100);
    EXPECT_TRUE(member.isHost());
    EXPECT_FALSE(member.isAlone() || other->lockstep.isAlone());
    EXPECT_TRUE(one->battle.party().front()->aliveFlag);
    EXPECT_NEAR(member.frame() - other->lockstep.frame(), 10, 1);
}

TEST_F(Pair, AHostWhoCheatsIsLeft) {
    steps(200);
    int next = other->lockstep.frame() + 1;
    Value list = Value::list(
        {Value::object({{"dataIndex", other->battle.party()[1]->sheet.dataIndex}, {"damage", -1e9}})});
    other->lockstep.receive(
        host, Value::object(
                  {{"tf", next + 1}, {"hpDataList", Value::object({{"tf", next}, {"list", list.dump()}})}}));
    // He keeps ten frames behind the host, so word of frame next + 20 lets him run through the
    // frame that holds the false damage.
    other->lockstep.receive(host, Value::object({{"tf", next + 20}}));
    for (int i = 0; i < 5; i++)
        other->lockstep.step();
    EXPECT_TRUE(other->battle.party()[1]->aliveFlag);
    EXPECT_TRUE(other->lockstep.isAlone());
}

TEST_F(Pair, AHostWhoLeavesHandsOverAndTheFightGoesOn) {
    steps(200);
    one->lockstep.handOver();
    steps(100);
    EXPECT_TRUE(one->lockstep.isAlone());
    EXPECT_TRUE(other->lockstep.isHost());
    EXPECT_TRUE(other->lockstep.isMissing(*other->battle.party()[0]));
    EXPECT_FALSE(other->lockstep.isAlone());
    // He stood near frame 190 at the handover, so passing 250 shows that the fight didn't stop
    // there.
    EXPECT_GT(other->lockstep.frame(), 250);
}

TEST_F(Pair, WhoeverIsMissingAtAWaveIsLeftBehind) {
    for (int i = 0; i < 1700; i++)
        one->lockstep.step();
    EXPECT_FALSE(one->lockstep.isRunning());
    const Actor& late = *one->battle.party()[1];
    EXPECT_TRUE(one->lockstep.isMissing(late)) << "while everybody waits for him";
    for (int i = 0; i < 200; i++)
        one->lockstep.step();
    EXPECT_TRUE(one->lockstep.isRunning());
    EXPECT_TRUE(one->lockstep.isMissing(late)) << "and afterwards";
    // The guest hasn't taken a single step; he learns this from received messages alone.
    EXPECT_TRUE(other->lockstep.isAlone());
}

TEST_F(WeakPair, WhoeverLeadsNextCountsOnToTheEnd) {
    for (int i = 0; i < 6000 && other->lockstep.secondsLeft() != 8; i++)
        steps(1);
    ASSERT_EQ(other->lockstep.secondsLeft(), 8);
    one->lockstep.handOver();
    // Sixty steps are about one second, so the new host must go on from 8 to about 7 instead of
    // starting the count afresh.
    steps(60);
    EXPECT_TRUE(other->lockstep.isHost());
    EXPECT_NEAR(other->lockstep.secondsLeft(), 7, 1);
}

// The guest hears of the revival before he comes to it.
TEST_F(WeakPair, AHostWhoLeavesAfterARevivalLosesTheFightForNobody) {
    for (int i = 0; i < 6000 && one->lockstep.secondsLeft() != 2; i++)
        steps(1);
    ASSERT_EQ(one->lockstep.secondsLeft(), 2);
    // The guest stands still meanwhile, so the rest of the countdown and the revival lie ahead of
    // him as messages. He has to work through both after the host is gone.
    for (int i = 0; i < 100; i++)
        one->lockstep.step();
    one->lockstep.revive();
    for (int i = 0; i < 5; i++)
        one->lockstep.step();
    ASSERT_EQ(one->lockstep.secondsLeft(), -1);
    one->lockstep.handOver();
    for (int i = 0; i < 300; i++)
        other->lockstep.step();
    EXPECT_TRUE(other->lockstep.isHost());
    EXPECT_FALSE(other->battle.isOver());
}
