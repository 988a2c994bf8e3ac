/*
 * Runs a motion clock against a host that counts steps, and checks at which step blows land, loops
 * turn and ends are called. A motion asked for by change starts with the next frame, is held at
 * frame 1 until its blend is over, and then moves on with each frame played. The host writes down
 * every blow with its step, so the expected texts are exact timings.
 */
#include "chara/motion_clock.h"

#include <gtest/gtest.h>

namespace {

// A fight with one fighter: blends count 0.06 steps a millisecond, and every second step shows a frame.
class Steps final : public MotionHost {
public:
    explicit Steps(std::vector<Motion> motions) : clock(*this, setOf(std::move(motions))) {}

    static std::shared_ptr<const MotionSet> setOf(std::vector<Motion> motions) {
        auto set = std::make_shared<MotionSet>();
        for (Motion& motion : motions)
            set->add(std::move(motion));
        return set;
    }

    void beginBlend(MotionClock&, std::uint32_t start) override {
        // With a blend of 40 milliseconds this is 2.4, rounded up to 3 steps.
        blends.emplace_back(step + int(std::ceil(blendTime * 0.06)), start);
    }
    void onAction(MotionClock&, const Motion& motion, int number) override {
        told.push_back(std::to_string(step) + " " + motion.name + " " + std::to_string(number));
        // Called after the blow is noted, so that a test can meddle while the clock is still at
        // work on it.
        if (inAction) inAction();
    }

    // Step 0 is the one in which the first frame plays.
    void steps(int count) {
        for (int end = step + count; step < end; step++) {
            // Blends end before the frame of the same step is played. Old ones stay in the list
            // but are due only once, as steps only rise.
            for (auto [due, start] : blends)
                if (due == step) clock.endBlend(start);
            if (step % 2 == 0) clock.playFrame();
        }
    }

    int step = 0;
    std::vector<std::pair<int, std::uint32_t>> blends;
    std::vector<std::string> told;
    std::function<void()> inAction;
    // Declared last, so that everything its calls back to the host touch is built before it and
    // outlives it.
    MotionClock clock;
};

using Told = std::vector<std::string>;

const Motion idle = {.name = "idle", .loop = true, .lastFrame = 5, .actions = {{1, 1}, {3, 2}}};
const Motion attack = {.name = "attack", .lastFrame = 12, .actions = {{1, 1}, {10, 1}, {10, 2}}};

// Frame 1 plays at step 0, but its blow waits for the end of the blend at step 3. Frame 2 follows
// at step 4, so frame 10 comes at 4 + 8 * 2 = 20.
TEST(MotionClock, StrikesAtTheStepsThatFightsCountOn) {
    Steps fight({idle, attack});
    fight.clock.change("attack");
    fight.steps(40);
    EXPECT_EQ(fight.told, (Told{"3 attack 1", "20 attack 1", "20 attack 2"}));
}

TEST(MotionClock, ANewMotionEndsTheBlendOfTheOld) {
    Steps fight({idle, attack});
    fight.clock.change("attack");
    fight.steps(2);
    fight.clock.change("idle");
    fight.steps(4);
    // The blend of the attack would end at step 3, but by then idle has begun at step 2, so only
    // its own end at step 5 counts.
    EXPECT_EQ(fight.told, Told{"5 idle 1"});
    EXPECT_EQ(fight.clock.frame(), 1);
}

TEST(MotionClock, ALoopHoldsItsLastPoseForOneFrameAndStrikesAtOneOnlyOnce) {
    Steps fight({idle});
    fight.clock.change("idle");
    fight.steps(4);
    std::vector<int> poses;
    for (int i = 0; i < 10; i++) {
        fight.steps(2);
        poses.push_back(fight.clock.pose());
    }
    // After the extra frame the loop goes on at frame 2, so the blow of frame 1 lands only once.
    EXPECT_EQ(poses, (std::vector<int>{2, 3, 4, 5, 5, 2, 3, 4, 5, 5}));
    EXPECT_EQ(fight.told, (Told{"3 idle 1", "6 idle 2", "16 idle 2"}));
}

TEST(MotionClock, EndsOnceAndHoldsTheLastPose) {
    Steps fight({idle, attack});
    int ends = 0;
    fight.clock.change("attack", [&] { ends++; });
    fight.clock.change("attack", [&] { ends += 100; });  // plays already
    // The last frame, 12, comes at step 4 + 10 * 2 = 24, which is the first step not run yet.
    fight.steps(24);
    EXPECT_EQ(ends, 0);
    fight.steps(1);
    EXPECT_EQ(ends, 1);
    fight.steps(20);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(fight.clock.pose(), 12);
    EXPECT_GT(fight.clock.frame(), 12);
    // Asking again for a motion that has ended doesn't start it anew; that takes restart.
    fight.clock.change("attack");
    EXPECT_GT(fight.clock.frame(), 12);
    fight.clock.restart("attack", [&] { ends++; });
    fight.steps(30);
    EXPECT_EQ(ends, 2);
}

TEST(MotionClock, WhatTheEndStartsKeepsItsOwnEnd) {
    Steps fight({idle, attack});
    Told ends;
    fight.clock.change("attack", [&] {
        ends.push_back("first");
        // The end is called while the clock closes the first run, which must not wipe out the end
        // set here.
        fight.clock.restart("attack", [&] { ends.push_back("second"); });
    });
    fight.steps(100);
    EXPECT_EQ(ends, (Told{"first", "second"}));
}

TEST(MotionClock, StandsIdleInPlaceOfWhatItCannotDo) {
    Steps fight({idle, attack});
    fight.clock.change("idle");
    fight.steps(8);
    int frame = fight.clock.frame(), ends = 0;
    // The end of this one is never called, while die and open report theirs at once.
    fight.clock.change("victory", [&] { ends += 100; });
    EXPECT_EQ(fight.clock.frame(), frame) << "asked for anew each frame, he would stand still";
    fight.clock.change("die", [&] { ends++; });
    fight.clock.change("open", [&] { ends++; });
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(fight.clock.name(), "idle");
}

TEST(MotionClock, ABlowCanChangeTheBodyInTheMiddleOfIt) {
    Steps fight({idle, {.name = "a.skill", .lastFrame = 20, .actions = {{4, 1}, {4, 2}}}});
    Motion longer = {.name = "a.skill", .lastFrame = 8, .actions = {{6, 2}}};
    int ends = 0;
    fight.inAction = [&] { fight.clock.setMotions(Steps::setOf({idle, longer})); };
    fight.clock.change("a.skill", [&] { ends++; });
    fight.steps(17);
    // Frame 4 comes at step 8, and its second blow still lands although the first has swapped the
    // motions. The new ones strike at frame 6, step 12, and end with frame 8, step 16.
    EXPECT_EQ(fight.told, (Told{"8 a.skill 1", "8 a.skill 2", "12 a.skill 2"}));
    EXPECT_EQ(ends, 1) << "the other body takes over frame and end";
}

}  // namespace
