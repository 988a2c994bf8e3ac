/*
 * Checks how remaining times are written and how two kinds of bar follow their values. The plain
 * gauge takes its width at once from value and maximum. The gage counts to its target over several
 * frames and then calls onEnd, so those tests let frames pass before they look.
 */
#include "ui/gauge.h"

#include "tests/ui/toolkit.h"
#include "ui/countdown.h"

namespace {

class Gauges : public Toolkit {};

}  // namespace

TEST_F(Gauges, WritesRemainingTimes) {
    struct Case {
        double seconds;
        CountDownStyle style;
        const char* text;
    };
    // Days stand in front, and hours are left out when they are zero: 86700 is a day and 300
    // seconds, "1日05:00". Levels 2 to 4 drop the larger units and carry them over, so 90000
    // seconds are 25 hours and 3725 are 62:05.
    const Case cases[] = {{3725, {}, "01:02:05"},
                          {125, {}, "02:05"},
                          {5, {}, "00:05"},
                          {0, {}, "00:00"},
                          {-7, {}, "00:00"},
                          {90061, {}, "1日01:01:01"},
                          {86400, {}, "1日00:00"},
                          {86700, {}, "1日05:00"},
                          {3725, {.words = true}, "01時間02分05秒"},
                          {90000, {.level = 2}, "25:00:00"},
                          {3725, {.level = 3}, "62:05"},
                          {3725, {.level = 4}, "3725"},
                          {90061, {.level = -3}, "1日"},
                          {90061, {.level = -4}, ""}};
    for (const Case& each : cases)
        EXPECT_EQ(makeCountDown(each.seconds, each.style), each.text) << each.seconds;
    EXPECT_EQ(makeCountDownB(7200), "2時間");
}

TEST_F(Gauges, TheBarGrowsFromTheLeftEdge) {
    struct Case {
        double value, maximum, shown;
    };
    auto gauge = makeGauge(screen, 100, 100, 50, 3, black, white);
    // Of a width of 50, 5 of 10 is 25 and 12 of 10 overhangs at 60. A maximum of 0 must not
    // divide: 3 of 0 counts as full, 0 of 0 as empty.
    for (Case each : {Case{0, 10, 0}, {0, 0, 0}, {5, 10, 25}, {10, 10, 50}, {12, 10, 60}, {3, 0, 50}}) {
        updateGauge(gauge, each.value, each.maximum);
        EXPECT_EQ(gauge->bar->visible, each.shown > 0);
        if (each.shown == 0) continue;
        EXPECT_NEAR(gauge->bar->shownWidth(), each.shown, 1e-9);
        EXPECT_NEAR(gauge->bar->x - gauge->bar->shownWidth() / 2, -25, 1e-9);
    }
}

TEST_F(Gauges, CountsThroughSeveralLevels) {
    auto gage = makeGage(screen, 100, 100, 20, 100);
    int ends = 0;
    gage->upDate(250, {.onEnd = [&] {
                     ends++;
                     gage->upDate(30, {.maximum = 200, .onEnd = [&] { ends++; }});
                 }});
    frames(60);
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(gage->getNow(), 30);
    // 250 stops at the maximum of 100, which is 80 from the start at 20; the second count then
    // adds 30 from empty.
    EXPECT_NEAR(gage->getSum(), 80 + 30, 1e-6);
}

TEST_F(Gauges, CountsInThatManySteps) {
    struct Case {
        double target;
        std::optional<int> steps;
        double ms;
    };
    // n steps take n milliseconds each: 18 by default, 12 when the gage gets full. A gage already
    // at its target still takes 18 ms before onEnd.
    for (Case each : {Case{50, {}, 18 * 18}, {100, {}, 12 * 12}, {50, 10, 100}, {50, 1, 1}, {20, {}, 18}}) {
        auto gage = makeGage(screen, 100, 100, 20, 100);
        bool isDone = false;
        gage->upDate(each.target, {.onEnd = [&] { isDone = true; }, .steps = each.steps});
        int count = framesUntil([&] { return isDone; });
        // 0.06 turns milliseconds into frames at 60 a second: 324 ms are 19.44 frames. Even the
        // shortest count needs one.
        EXPECT_NEAR(count, std::max(1.0, each.ms * 0.06), 1.01) << each.target;
    }
}
