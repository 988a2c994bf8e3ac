/*
 * Checks how Push turns touches into actions: the delay, the lock against a second press, drags,
 * long holds and the squash of the button. Each button writes its own y into actions, so the list
 * tells which one acted and in what order. A frame stands for a sixtieth of a second, and most
 * waits are chosen to fall just before or after a limit.
 */
#include "ui/push.h"

#include "engine/tween.h"
#include "shell/motions.h"
#include "tests/ui/toolkit.h"

namespace {

// Two buttons of 100 x 40 points that note what happens to them.
class Pressing : public Toolkit {
protected:
    Pressing() {
        for (double y : {100, 200}) {
            // The buttons span x 110 to 210 and 20 points above and below their y, so 160 with 100
            // or 200 hits the middle of one.
            auto button = Rectangle::make(screen, 110, y - 20, 100, 40);
            Push(button, [this, y](PressEvent&) { actions.push_back(y); });
            buttons.push_back(button);
        }
    }

    // Tells whether a pulse is running by comparing the scale 3 frames apart.
    bool moves(const DisplayObject& object) {
        double scale = object.xScale;
        frames(3);
        return object.xScale != scale;
    }

    std::vector<Ref<Rectangle>> buttons;
    std::vector<double> actions;
};

using Actions = std::vector<double>;

}  // namespace

// 75 ms are 4.5 frames. Four frames after the release call, about 67 ms, nothing has happened;
// with the fifth, about 83 ms, the action has run and the button is back at full size.
TEST_F(Pressing, ActsSeventyFiveMillisecondsAfterTheRelease) {
    engine->press(160, 100);
    frames(3);
    engine->release();
    frames(1);  // the release
    frames(2);
    EXPECT_LT(buttons[0]->xScale, 0.95);
    frames(1);
    EXPECT_TRUE(actions.empty());
    frames(1);
    EXPECT_EQ(actions, Actions{100});
    EXPECT_EQ(buttons[0]->xScale, 1);
}

TEST_F(Pressing, OnePressAtATime) {
    engine->press(160, 100);
    frames(1);
    engine->release();
    frames(1);
    // The lock covers all buttons, not just the one pressed: this tap is lost although the second
    // button is idle.
    pressAt(160, 200);  // while the first button springs back
    EXPECT_EQ(actions, Actions{100});
    pressAt(160, 200);
    EXPECT_EQ(actions, (Actions{100, 200}));
}

TEST_F(Pressing, ASecondTapWithinTheCoolTimeDoesNothing) {
    pressAt(160, 100);
    pressAt(160, 100);
    EXPECT_EQ(actions, Actions{100});
    frames(12);
    pressAt(160, 100);
    EXPECT_EQ(actions, (Actions{100, 100}));
}

TEST_F(Pressing, ADragCancelsThePress) {
    struct Case {
        double dx, dy;
        bool acts;
    };
    // A press survives 20 points sideways and 12 up or down; one more cancels it. The finger
    // starts at 150, 95 so that it ends on the button in each case, which leaves the distance as
    // the sole reason for cancelling.
    for (Case drag : {Case{20, 0, true}, {21, 0, false}, {0, 12, true}, {0, 13, false}}) {
        actions.clear();
        engine->press(150, 95);
        frames(1);
        engine->moveTo(150 + drag.dx, 95 + drag.dy);
        frames(1);
        engine->release();
        frames(20);
        EXPECT_EQ(actions.size(), drag.acts) << drag.dx << " " << drag.dy;
    }
}

TEST_F(Pressing, HoldingOpensSomethingElse) {
    int held = 0;
    // A second Push on the same object replaces the action from the fixture. If both stayed, the
    // shorter press would leave two entries.
    Push(
        buttons[0], [this](PressEvent&) { actions.push_back(1); }, [&](PressEvent&) { held++; });
    // 900 ms are 54 frames and count as a hold, which also suppresses the ordinary action. The 700
    // ms below, 42 frames, are still a plain press.
    pressAt(160, 100, 900);
    EXPECT_EQ(held, 1);
    EXPECT_TRUE(actions.empty());
    frames(12);
    pressAt(160, 100, 700);
    EXPECT_EQ(held, 1);
    EXPECT_EQ(actions.size(), 1u);
}

TEST_F(Pressing, AFingerLiftedElsewhereHoldsNothing) {
    int held = 0;
    Push(
        buttons[0], [](PressEvent&) {}, [&](PressEvent&) { held++; });
    engine->press(112, 100);
    frames(1);
    // 7 points are within the 20 allowed, but x 105 is left of the edge at 110. The hold timer has
    // to end with this release, or the long press elsewhere would set it off.
    engine->moveTo(105, 100);  // off the button, less than a drag
    frames(1);
    engine->release();
    frames(30);
    engine->press(160, 300);  // holds something else
    frames(60);
    EXPECT_EQ(held, 0);
}

TEST_F(Pressing, TheGameStaysPressableWhenTheObjectGoes) {
    engine->press(160, 100);
    frames(1);
    engine->release();
    frames(1);
    // The button goes between release and action. Its action is dropped, and the lock must still
    // open for the second button.
    buttons[0]->remove();
    frames(5);
    pressAt(160, 200);
    EXPECT_EQ(actions, Actions{200});
}

TEST_F(Pressing, ASwitchedOffObjectStillKeepsTouchesFromTheView) {
    press(buttons[0]).touchFlag = false;
    pressAt(160, 100);
    EXPECT_TRUE(actions.empty());
    EXPECT_EQ(a().touches, 0);
}

TEST_F(Pressing, AnObjectThatHasGrownSinceKeepsItsSize) {
    pressAt(160, 100);
    frames(12);
    // The size to return to has to be taken at each press. One remembered from the first press
    // would set the button back to 1.
    buttons[0]->xScale = 1.5;
    pressAt(160, 100);
    frames(6);
    EXPECT_EQ(actions.size(), 2u);
    EXPECT_EQ(buttons[0]->xScale, 1.5);
}

TEST_F(Pressing, APulsingObjectIsSquashedFromItsRestAndPulsesOn) {
    // After 20 frames the pulse has moved the scale away from 1. The press has to stop it and
    // start the squash from the resting size, or the button would later settle at a size from the
    // middle of a pulse.
    repeatMotionB(buttons[0], 400, {.xScale = 1.5, .yScale = 1.5});
    frames(20);
    engine->press(160, 100);
    frames(1);
    EXPECT_EQ(buttons[0]->xScale, 1);
    frames(20);
    EXPECT_EQ(buttons[0]->xScale, 1);  // held still under the finger
    engine->release();
    frames(30);
    EXPECT_TRUE(moves(*buttons[0]));

    // A press that ends beside the button runs no action, so the pulse has to be resumed on this
    // path as well.
    engine->press(112, 100);
    frames(1);
    engine->moveTo(105, 100);  // lifted beside the button
    frames(1);
    engine->release();
    frames(15);
    EXPECT_TRUE(moves(*buttons[0]));
}
