/*
 * Checks motions that belong to display objects: pulses, drifts, shimmers, flashes, flip books and
 * touch shields. Each test starts one on a plain rectangle or a row of pictures, steps frames and
 * reads the object's fields. A duration in milliseconds times 0.06 gives its length in frames,
 * from which the expected values follow. Brightness is kept in the object's filter, so starting
 * again or cancelling must respect what is already there.
 */
#include "shell/motions.h"

#include "engine/tween.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/shields.h"
#include "tests/faults.h"
#include "tests/shell/small_game.h"

namespace {

class Motions : public SmallGame {
protected:
    Ref<FrameAnimation> flipBook(int pictures) {
        return newAnim(stage(), std::vector<std::string>(std::size_t(pictures), "image/ui/white.png"));
    }
    // The frames that the next steps show.
    std::string shown(const Ref<FrameAnimation>& animation, int steps) {
        std::string numbers;
        for (int i = 0; i < steps; i++) {
            frames(1);
            numbers += std::to_string(animation->currentFrame());
        }
        return numbers;
    }

    Ref<DisplayObject> object = Rectangle::make(stage(), 0, 0, 20, 20);
};

}  // namespace

TEST_F(Motions, APulseGoesThereAndBackUntilItsObjectGoes) {
    repeatMotionB(object, 800, {.xScale = 2, .alpha = 0.2});
    object->x = 77;
    // 800 ms are 48 frames for one way, so alpha is 0.2 here and back at 1 after 48 more.
    frames(48);
    EXPECT_NEAR(object->alpha, 0.2, 0.02);
    EXPECT_NEAR(pulseBase(object)->x, 1, 1e-9);
    frames(48);
    EXPECT_NEAR(object->alpha, 1, 0.03);
    EXPECT_EQ(object->x, 77);
    object->remove();
    // The frames run on after the removal to show that the pulse copes with the loss of its
    // object.
    frames(100);
}

TEST_F(Motions, ADriftJumpsBackAndGoesOn) {
    repeatMotion(object, 500, {.rotation = 360});
    // One turn takes 30 frames, 12 degrees each, so the tolerance of 13 allows for one frame more
    // or less.
    frames(15);
    EXPECT_NEAR(object->rotation, 180, 13);
    frames(30);
    EXPECT_NEAR(object->rotation, 180, 13);
}

TEST_F(Motions, AShimmerEndsAtOnceAndOnlyWhereItRan) {
    // Cancelling where no shimmer runs must change nothing.
    flashingCancel(object);
    changeEffect(object);
    flashingCancel(object);
    EXPECT_TRUE(object->filter);  // grey stays grey
    resetEffect(object);
    flashing(object);
    frames(18);
    EXPECT_NEAR(object->filter->value, 0.5, 0.01);
    frames(36);
    EXPECT_NEAR(object->filter->value, 0.5, 0.01);
    flashingCancel(object);
    frames(50);
    EXPECT_FALSE(object->filter);
}

TEST_F(Motions, WhatIsStruckAgainShinesOnAndEndsAsItWas) {
    flash(object);
    frames(9);
    double bright = object->filter->value;
    // The second flash has to go on from the brightness reached, not from zero.
    flash(object);
    frames(1);
    EXPECT_GE(object->filter->value, bright);
    frames(20);
    EXPECT_EQ(object->filter->value, 0);
}

TEST_F(Motions, AFlipBookPlaysItsRange) {
    auto animation = flipBook(5);
    // An end before the start wraps round the last picture: 4, 5, 1, 2 and then 4 again.
    animation->play(FrameAnimation::Range{.startFrame = 4, .endFrame = 2});
    EXPECT_EQ(animation->currentFrame(), 4);
    EXPECT_EQ(shown(animation, 6), "512451");
    // A start of 0 means the first picture. After two passes over 1 to 3 the book rests on 3, and
    // play() without a range repeats that same run.
    animation->play(FrameAnimation::Range{.startFrame = 0, .endFrame = 3, .loop = 2});
    EXPECT_EQ(shown(animation, 7), "2312333");
    animation->play();
    EXPECT_EQ(shown(animation, 7), "2312333");
    animation->nextFrame();
    animation->reverse();
    EXPECT_EQ(shown(animation, 6), "432154");
    animation->stopAtFrame(1);
    // Going back from the first picture leads to the last, 5.
    animation->previousFrame();
    EXPECT_EQ(shown(animation, 2), "55");
    int visible = 0;
    for (const auto& picture : animation->children())
        visible += picture->visible;
    EXPECT_EQ(visible, 1);
    animation->play(FrameAnimation::Range{.loop = 1, .remove = true});
    frames(6);
    EXPECT_FALSE(alive(animation));
}

TEST_F(Motions, AMissingPictureRepeatsTheOneBefore) {
    mayReport("missing picture");
    // Frames count from 1 and children from 0. Frame 3 has no picture of its own, so the second
    // child stays visible for it.
    auto animation = newAnim(stage(), {"image/none.png", "image/loading/now1.png", "image/none.png"});
    animation->setLabels({{"last", 3}});
    animation->stopAtFrame(2);
    animation->stopAtFrame(animation->frameOf("last"));
    // An unknown label leaves the present frame.
    animation->stopAtFrame(animation->frameOf("none"));
    EXPECT_EQ(animation->currentFrame(), 3);
    EXPECT_TRUE(animation->children()[1]->visible);
    animation->stopAtFrame(1);
    EXPECT_TRUE(animation->children()[0]->visible && !animation->children()[1]->visible);
}

TEST_F(Motions, ADrivenFlipBookCountsItsPassesAndGoes) {
    auto animation = flipBook(6);
    animation->loop = 2;
    int ends = 0;
    transSimpleAnimationFunc(animation, [&] { ends++; });
    // Two passes over six pictures at four frames each make 48, plus three frames around them.
    EXPECT_NEAR(framesUntil([&] { return !alive(animation); }), 2 * 6 * 4 + 3, 1);
    frames(20);
    EXPECT_EQ(ends, 1);
}

TEST_F(Motions, AFlipBookCanBeDragged) {
    auto animation = flipBook(1);
    animation->x = animation->y = 100;
    animation->setDrag(FrameAnimation::Drag{.limitY = true, .bounds = Box{0, 0, 150, 200}});
    // The grip is 5 to the right of x, so a pointer at 125 gives 120. At 300 it would give 295,
    // which the bounds cut to 150.
    engine->press(105, 100);
    frames(1);
    engine->moveTo(125, 140);
    frames(1);
    EXPECT_EQ(animation->x, 120);
    EXPECT_EQ(animation->y, 100);
    engine->moveTo(300, 140);
    frames(1);
    EXPECT_EQ(animation->x, 150);
    animation->setDrag({});
    EXPECT_FALSE(animation->onTouch);
}

TEST_F(Motions, ShieldsTakeOneTapOrAMoment) {
    int taps = 0, reached = 0;
    // Made large enough to lie under each tap, so reached stays 0 only while a shield holds the
    // touch back.
    object->setWidth(640);
    object->setHeight(960);
    object->onTouch = [&](TouchEvent&) { return ++reached; };
    frontRect(stage(), [&] { taps++; });
    tap(100, 100);
    EXPECT_EQ(taps, 1);
    EXPECT_EQ(reached, 0);
    setTouchOffRect();
    tap(100, 100);
    EXPECT_EQ(reached, 0);
    frames(8);
    // This gets through only if both shields are gone: the first after its tap, the second after
    // its moment.
    tap(100, 100);
    EXPECT_GT(reached, 0);
}
