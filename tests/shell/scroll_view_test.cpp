/*
 * Drives a ScrollView through an engine without a window, with a finger that is pressed, moved and
 * lifted frame by frame. fill() builds the window and its rows, drag() leaves the finger down and
 * lift() ends the gesture, so a test can read the position in between. A finger that moves up
 * lowers y and raises getYpos(). The rows count touches that end on them in pressed, which tells
 * taps from drags.
 */
#include "shell/scroll_view.h"

#include "shell/services.h"
#include "tests/shell/small_game.h"

namespace {

class List : public SmallGame {
protected:
    // A list of rows 50 points high in a window 200 points high, from 100 to 300 on the screen.
    void fill(int rows, std::optional<ScrollView::Bar> bar = ScrollView::normalBar()) {
        window = Group::make(stage());
        content = Group::make(window, 160, 100);
        for (int i = 0; i < rows; i++) {
            auto row = Rectangle::make(content, -150, 50 * i, 300, 50, i % 2 ? white : black);
            row->onTouch = [this](TouchEvent& event) {
                if (event.phase == TouchEvent::Phase::ended) pressed++;
                return true;
            };
        }
        list = ScrollView::set(
            {.group = content, .maskGroup = window, .controlRect = {160, 100, 300, 200}, .scroll = bar});
    }
    // Moves the finger by that many points a frame, without lifting it.
    void drag(double x, double y, std::initializer_list<double> steps) {
        engine->press(x, y);
        frames(1);
        for (double step : steps) {
            engine->moveTo(x, y += step);
            frames(1);
        }
    }
    void lift() {
        engine->release();
        frames(1);
    }

    Ref<Group> window, content;
    Ref<ScrollView> list;
    int pressed = 0;
};

}  // namespace

TEST_F(List, ScrollsAsFarAsItsContentAsks) {
    struct Case {
        int rows;
        double range;
    };
    // Six rows are 300 high in a window of 200: 100 are hidden, and the view adds 10 more, so 110.
    // Four rows fit exactly and get no extra.
    for (auto [rows, range] : {Case{4, 0}, Case{6, 110}, Case{20, 810}}) {
        fill(rows);
        list->setYpos(5000, 0);
        EXPECT_EQ(list->getYpos(), range) << rows;
        list->setYpos(-50, 0);
        EXPECT_EQ(list->getYpos(), 0) << rows;
        window->remove();
    }
}

TEST_F(List, LeavesTapsToItsRowsAndTakesDrags) {
    fill(20);
    drag(160, 250, {-3, -6});
    EXPECT_EQ(list->getYpos(), 0);
    lift();
    EXPECT_EQ(pressed, 1);
    int cancelled = 0;
    services.cancelLongPress = [&] { cancelled++; };
    // The 9 points above were still a tap. These 15 are a drag, and the list follows from the
    // start of the movement, not from where it was taken.
    drag(160, 250, {-5, -5, -5});
    EXPECT_EQ(list->getYpos(), 15);
    EXPECT_EQ(cancelled, 0);
    engine->moveTo(160, 150);
    frames(1);
    EXPECT_EQ(list->getYpos(), 100);
    EXPECT_EQ(cancelled, 1);
    lift();
    EXPECT_EQ(pressed, 1);
}

TEST_F(List, CoastsAfterAThrowAndStopsAtATouch) {
    fill(60);
    drag(160, 280, {-10, -10, -10, -3});
    double before = list->getYpos();
    lift();
    // lift() runs one frame, so this is the first frame of coasting: 14.4 is 15 times 0.96.
    EXPECT_NEAR(list->getYpos() - before, 14.4, 0.01);  // slow throws are raised to 15 a frame
    frames(10);
    engine->press(160, 200);
    frames(1);
    double stopped = list->getYpos();
    EXPECT_GT(stopped, before + 100);
    frames(30);
    EXPECT_EQ(list->getYpos(), stopped);
    lift();
    EXPECT_EQ(list->getYpos(), stopped);
}

TEST_F(List, AFingerThatRestsThrowsNothing) {
    fill(60);
    drag(160, 280, {-20, -20, -20});
    frames(30);
    lift();
    frames(30);
    EXPECT_EQ(list->getYpos(), 60);
}

TEST_F(List, SpringsBackAtItsEnds) {
    fill(20);
    drag(160, 150, {50, 50});
    // Beyond an end the list follows at 0.4 of the finger: 100 points give 40.
    EXPECT_NEAR(list->getYpos(), -40, 0.01);
    lift();
    EXPECT_NEAR(framesUntil([this] { return list->getYpos() == 0; }), 24, 1);

    list->setYpos(5000, 0);
    drag(160, 250, {-50, -50});
    EXPECT_NEAR(list->getYpos(), 850, 0.01);
    lift();
    frames(30);
    EXPECT_EQ(list->getYpos(), 810);

    list->setYpos(60, 0);  // thrown beyond the top
    drag(160, 150, {20, 20});
    lift();
    EXPECT_LT(framesUntil([this] { return list->getYpos() == 0; }), 60);
}

TEST_F(List, ASidewaysTouchLeavesItStill) {
    fill(20);
    drag(160, 200, {0});
    engine->moveTo(190, 205);
    frames(1);
    lift();
    frames(5);
    EXPECT_EQ(list->getYpos(), 0);
}

TEST_F(List, TheThumbScrollsToTheEnd) {
    fill(20);
    // The rows end at x = 310, so a press at 311 meets the thumb and no row.
    drag(311, 110, {400});
    EXPECT_EQ(list->getYpos(), 810);
    lift();
    list->touchFlag = false;
    // With touchFlag off the list takes no drag, and the row keeps the touch although the finger
    // moves 40 points.
    drag(160, 200, {20, 20});
    lift();
    EXPECT_EQ(list->getYpos(), 810);
    EXPECT_EQ(pressed, 1);
}

TEST_F(List, GoesWithItsWindowWhileItMoves) {
    fill(60);
    drag(160, 280, {-30, -30, -30});
    lift();
    list->setYpos(500);
    window->remove();
    frames(60);
    list->setYpos(0);
}
