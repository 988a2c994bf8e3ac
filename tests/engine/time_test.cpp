/*
 * Moves the engine's clock by hand and counts the frames until timers, tweens and frame listeners
 * have done their work. One call of frame advances the clock, then runs timers and tweens, then
 * the listeners. Expected counts follow from a frame of 16.67 ms, so 50 ms are three frames and
 * 100 ms are six. The last test checks the easing curves by themselves, without a clock.
 */
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/steps.h"
#include "engine/tween.h"

#include <gtest/gtest.h>

namespace {

constexpr double frameLength = 1000.0 / 60;

class Time : public testing::Test {
protected:
    Time() { steps::resetClock(true); }
    ~Time() override { steps::resetClock(false); }

    void frame(double ms = frameLength) {
        steps::advanceClock(ms);
        frames++;
        steps::runTimersAndTweens();
        steps::runFrameListeners();
    }
    // How many frames pass until the condition holds.
    int framesUntil(const std::function<bool()>& condition) {
        // Gives up after 5000 frames, so a condition that never holds fails the test instead of
        // hanging it.
        int before = frames;
        while (!condition() && frames - before < 5000)
            frame();
        return frames - before;
    }

    // Counts from the start of the test, and some tests compare this total instead of a
    // difference.
    int frames = 0;
    Ref<Group> object = Group::make(stage());
};

}  // namespace

TEST_F(Time, ADelayEndsInTheNearestFrameButNeverInItsOwn) {
    struct Case {
        double ms;
        int frames;
    };
    // The delay is rounded to whole frames, with one as the least: 24 ms are 1.44 frames and give
    // 1, 26 ms are 1.56 and give 2, 80 ms are 4.8 and give 5.
    for (auto [ms, expected] :
         {Case{0, 1}, Case{1, 1}, Case{17, 1}, Case{24, 1}, Case{26, 2}, Case{80, 5}, Case{800, 48}}) {
        bool called = false;
        after(ms, nobody, [&] { called = true; });
        EXPECT_EQ(framesUntil([&] { return called; }), expected) << ms;
    }
}

TEST_F(Time, ChainsKeepTheirSum) {
    int links = 0;
    std::function<void()> next = [&] {
        if (++links < 600) after(50, nobody, next);
    };
    after(50, nobody, next);
    // 600 links of 50 ms are 30000 ms, or 1800 frames. If each link lost a single frame to
    // rounding, it would be 2400.
    EXPECT_NEAR(framesUntil([&] { return links == 600; }), 1800, 1);
}

TEST_F(Time, AChainAdvancesOnceAFrame) {
    int links = 0;
    // Three links of 5 ms would fit into one frame, but a timer set inside a call waits for the
    // next frame. Otherwise a chain without delay could keep one frame busy for ever.
    std::function<void()> next = [&] {
        links++;
        after(5, nobody, next);
    };
    after(5, nobody, next);
    for (int i = 0; i < 30; i++)
        frame();
    EXPECT_EQ(links, 30);
}

TEST_F(Time, EndlessTimersKeepTheirPlanAndSkipWhatAStallMissed) {
    int quick = 0, slow = 0;
    // 600 frames are 10000 ms, so this one has to be called more than once in most frames to reach
    // 1000.
    every(10, nobody, [&] { quick++; });
    every(1000, nobody, [&] { slow++; });
    for (int i = 0; i < 600; i++)
        frame();
    EXPECT_NEAR(quick, 1000, 1);
    EXPECT_EQ(slow, 10);
    // The clock goes from 10000 to 15300 ms. Of the five ticks planned from 11000 to 15000 only
    // one is made up for, and the next comes at 16000, 42 frames later.
    frame(5300);
    EXPECT_EQ(slow, 11);
    EXPECT_NEAR(framesUntil([&] { return slow == 12; }), 42, 1);  // back to plan, 700 ms later
}

TEST_F(Time, ShortPeriodsKeepTheirRateOnASlowDisplay) {
    int ticks = 0;
    every(10, nobody, [&] { ticks++; });
    for (int i = 0; i < 300; i++)
        frame(1000.0 / 30);
    EXPECT_NEAR(ticks, 1000, 1);
}

TEST_F(Time, AfterAStallASlowTimerTicksOnce) {
    // With the frame before it, a stall ends at about 1007, 2007, 2017 or 2027 ms, so one or two
    // planned ticks have gone by.
    for (double stall : {990.0, 1990.0, 2000.0, 2010.0}) {
        int ticks = 0;
        TimerId timer = every(1000, nobody, [&] { ticks++; });
        frame();
        frame(stall);
        EXPECT_EQ(ticks, 1) << stall;
        // The call refers to ticks, which is gone after this round, so the timer must not outlive
        // it.
        cancel(timer);
    }
}

TEST_F(Time, CancelWorksFromInsideTheCallAndForNothing) {
    int calls = 0;
    TimerId timer = 0;
    cancel(timer);
    // The call takes timer by reference, because its number is known only after every has
    // returned. About five periods of 3 ms fit into a frame, so cancelling must also drop the
    // calls still due in the same frame.
    timer = every(3, nobody, [&] {
        if (++calls == 2) cancel(timer);
    });
    for (int i = 0; i < 5; i++)
        frame();
    EXPECT_EQ(calls, 2);
}

TEST_F(Time, WhatIsOwnedEndsWithItsOwner) {
    int owned = 0, free = 0;
    after(40, object, [&] { owned++; });
    after(40, nobody, [&] { free++; });
    // The tween's onEnd is silenced with the object too, not just its movement.
    tweenTo(object, {.time = 40, .x = 5, .onEnd = [&] { owned++; }});
    object->remove();
    for (int i = 0; i < 5; i++)
        frame();
    EXPECT_EQ(owned, 0);
    EXPECT_EQ(free, 1);
}

TEST_F(Time, TweensReachTheirTargetExactly) {
    object->x = 3;
    // 50 + 333 ms are 22.98 frames, hence 23 below. This curve overshoots its target, so waiting
    // for exactly 0.1 also shows that the last step sets the target itself and not a rounded
    // result.
    tweenTo(object, {.time = 333, .delay = 50, .ease = Ease::outBack, .x = 0.1, .alpha = 0.3});
    object->x = 7;  // read when the delay is over
    frame();
    EXPECT_EQ(object->x, 7);
    framesUntil([&] { return object->x == 0.1; });
    EXPECT_EQ(object->alpha, 0.3);
    EXPECT_NEAR(frames, 23, 1);

    // 36 frames in all: after 18 it stands at the target, after 36 exactly where it began.
    tweenTo(object, {.time = 600, .ease = Ease::thereAndBack, .x = 50});
    for (int i = 0; i < 18; i++)
        frame();
    EXPECT_NEAR(object->x, 50, 0.5);
    for (int i = 0; i < 18; i++)
        frame();
    EXPECT_EQ(object->x, 0.1);
}

TEST_F(Time, FromShowsItsStartAtOnce) {
    object->y = 100;
    // The value before the call, 100, becomes the target. The start shows during the delay
    // already, and 500 + 100 ms are 36 frames.
    tweenFrom(object, {.time = 100, .delay = 500, .y = 20});
    EXPECT_EQ(object->y, 20);
    framesUntil([&] { return object->y == 100; });
    EXPECT_NEAR(frames, 36, 1);
}

TEST_F(Time, TheLaterTweenOfOnePropertyShows) {
    tweenTo(object, {.time = 1000, .xScale = 3});
    frame();
    // The longer tween is still running towards 3 and must not write over this one. One frame and
    // then six make the 7.
    tweenTo(object, {.time = 100, .xScale = 0.5});
    framesUntil([&] { return object->xScale == 0.5; });
    EXPECT_NEAR(frames, 7, 1);
}

TEST_F(Time, PausingHoldsWhatRunsAndKeepsItsRest) {
    bool held = false, later = false;
    tweenTo(object, {.time = 100, .tag = "battle", .onEnd = [&] { held = true; }});
    frame();
    // Holds only what already runs under the tag; the tween started next with the same tag goes
    // on. One of the six frames is used up, so five are left after resuming.
    pauseTweens("battle");
    tweenTo(object, {.time = 100, .tag = "battle", .onEnd = [&] { later = true; }});
    for (int i = 0; i < 60; i++)
        frame();
    EXPECT_TRUE(later);
    EXPECT_FALSE(held);
    resumeTweens("battle");
    EXPECT_NEAR(framesUntil([&] { return held; }), 5, 1);
}

TEST_F(Time, ATweenHeldTwiceGoesOnWhenBothLetGo) {
    bool ended = false;
    tweenTo(object, {.time = 100, .tag = "battle", .onEnd = [&] { ended = true; }});
    auto wait = [&] {
        for (int i = 0; i < 30; i++)
            frame();
    };
    frame();
    pauseTweens(object);
    wait();
    pauseTweens("battle");
    wait();
    // The tag still holds the tween, so letting go by object alone must not move it.
    resumeTweens(object);
    wait();
    EXPECT_FALSE(ended);
    resumeTweens("battle");
    EXPECT_NEAR(framesUntil([&] { return ended; }), 5, 1);
}

TEST_F(Time, NumbersBelongToTheirOwner) {
    double own = 0, other = 0;
    auto second = Group::make(stage());
    tweenNumber(object, 0, 1, {.time = 100}, [&](double value) { own = value; });
    tweenNumber(second, 0, 1, {.time = 100}, [&](double value) { other = value; });
    cancelTweens(object);
    // An empty owner must not be taken for everybody: the tween of second has to reach its end.
    cancelTweens(Ref<DisplayObject>());
    framesUntil([&] { return other == 1; });
    EXPECT_EQ(own, 0);
}

TEST_F(Time, ASlowFrameDoesNotSkipAnOpeningAnimation) {
    tweenTo(object, {.time = 200, .x = 100});
    // The frame is longer than the whole tween, which would put x at 100 at once if the full 900
    // ms counted.
    frame(900);
    EXPECT_LT(object->x, 30);
}

TEST_F(Time, FrameListenersComeAndGoWhileTheyRun) {
    int first = 0, second = 0, added = 0;
    FrameListener secondListener = 0;
    // In its first call it stops the listener that would come next in the same frame, and adds one
    // that must wait for the following frame. It reads secondListener by reference, since that is
    // set only afterwards.
    onEachFrame([&] {
        if (first++ > 0) return;
        stopEachFrame(secondListener);
        onEachFrame([&] { added++; });
    });
    secondListener = onEachFrame([&] { second++; });
    frame();
    EXPECT_EQ(second, 0);
    EXPECT_EQ(added, 0);
    frame();
    EXPECT_EQ(added, 1);
}

TEST(Easing, StartsAtNothingAndEndsAtAll) {
    // Leaves out thereAndBack, which ends where it began. The tolerance is for curves that don't
    // meet 0 and 1 exactly.
    for (int i = int(Ease::linear); i < int(Ease::thereAndBack); i++) {
        EXPECT_NEAR(eased(Ease(i), 0), 0, 0.002) << i;
        EXPECT_NEAR(eased(Ease(i), 1), 1, 0.002) << i;
    }
    EXPECT_NEAR(eased(Ease::outQuad, 0.5), 0.75, 1e-9);
    EXPECT_NEAR(eased(Ease::inBack, 0.3), -0.08, 0.01);  // draws back first
    EXPECT_NEAR(eased(Ease::outInExpo, 0.5), 0.5, 0.001);
}
