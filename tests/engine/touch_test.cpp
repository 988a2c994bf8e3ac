/*
 * Sends touches to points of the stage and checks which objects hear them, and in what order. Each
 * listening object adds its name and a letter to heard: b, m and e for the phases of a touch, t
 * for a tap. A phase goes through all objects under the finger before the next one begins, and the
 * tap follows the end. The last two tests look at groups alone, at how they measure and hold their
 * children.
 */
#include "engine/display.h"
#include "engine/layers.h"
#include "engine/picture.h"
#include "engine/slider.h"
#include "engine/touching.h"

#include <gtest/gtest.h>

namespace {

using Phase = TouchEvent::Phase;

class Touch : public testing::Test {
protected:
    // The stage and the state of a touch are shared by all tests, so what an earlier one left has
    // to go first.
    Touch() {
        layers::reset();
        touching::reset();
    }

    Ref<Rectangle> box(const Ref<Group>& group, double left, double top, double width, double height,
                       const std::string& name, bool swallows = false) {
        auto made = Rectangle::make(group, left, top, width, height, {0, 0, 0, 1});
        listen(made, name, swallows);
        return made;
    }
    void listen(const Ref<DisplayObject>& object, const std::string& name, bool swallows) {
        object->onTouch = [=, this](TouchEvent& event) {
            // Whatever phase comes after the third is written as an e as well.
            heard += name + "bme"[std::min(int(event.phase), 2)] + " ";
            return swallows;
        };
        object->onTap = [=, this](TouchEvent&) {
            heard += name + "t ";
            return swallows;
        };
    }
    std::string touch(double x, double y) {
        heard.clear();
        touching::handle(Phase::began, {x, y});
        touching::handle(Phase::ended, {x, y});
        return heard;
    }

    std::string heard;
};

// Makes a mask of 40 by 40, dark but for the 20 by 20 in its middle. Centred on an object it lets
// through 10 to each side.
std::shared_ptr<const MaskPicture> holeOf20() {
    auto mask =
        std::make_shared<MaskPicture>(MaskPicture{nullptr, 40, 40, std::vector<std::uint8_t>(1600, 0)});
    for (std::size_t y = 10; y < 30; y++)
        std::fill_n(mask->light.begin() + std::ptrdiff_t(y * 40 + 10), 20, 255);
    return mask;
}

}  // namespace

TEST_F(Touch, GoesFromTheTopDownUntilSomebodySwallowsIt) {
    auto group = Group::make(stage());
    listen(group, "group", false);
    // Made after the group, so it lies above it. At 10, 10 it swallows each event before "low" can
    // hear it, while 55, 55 lies outside it.
    box(stage(), 0, 0, 50, 50, "front", true);
    box(group, 0, 0, 100, 100, "low");
    box(group, 20, 20, 40, 40, "high");
    EXPECT_EQ(touch(10, 10), "frontb fronte frontt ");
    EXPECT_EQ(touch(55, 55), "highb lowb groupb highe lowe groupe hight lowt groupt ");
    EXPECT_EQ(touch(200, 200), "");
}

TEST_F(Touch, HiddenAndTransparentObjectsTakeNothing) {
    auto group = Group::make(stage());
    auto object = box(group, 0, 0, 50, 50, "a");
    group->alpha = 0;
    EXPECT_EQ(touch(10, 10), "");
    // However faint, an object that isn't fully transparent still takes touches.
    group->alpha = 0.01;
    EXPECT_EQ(touch(10, 10), "ab ae at ");
    object->visible = false;
    EXPECT_EQ(touch(10, 10), "");
}

TEST_F(Touch, FollowsTurnedScaledAndMirroredObjects) {
    auto group = Group::make(stage(), 100, 100);
    // The box is centred on the group's origin. Turned, it is 10 wide and 80 high, and the group
    // doubles the width, so it covers 90 to 110 across and 60 to 140 down.
    auto object = box(group, -40, -5, 80, 10, "a");
    object->rotation = 90;
    group->xScale = -2;
    EXPECT_EQ(touch(100, 138), "ab ae at ");
    EXPECT_EQ(touch(109, 100), "ab ae at ");
    EXPECT_EQ(touch(115, 100), "");
}

TEST_F(Touch, WhatIsSqueezedToNothingTakesNothing) {
    auto object = box(stage(), 0, 0, 50, 50, "a");
    // A scale of 0 can't be undone to find the touched point inside the object, so this case needs
    // an answer of its own.
    object->xScale = 0;
    EXPECT_EQ(touch(25, 25), "");
    object->xScale = 1;
    object->mask = Mask{.picture = holeOf20(), .xScale = 0, .yScale = 0};
    EXPECT_EQ(touch(30, 25), "") << "only the black edge of the mask is left";
}

TEST_F(Touch, MasksHideTheirObjectsFromTheFinger) {
    auto list = Group::make(stage(), 100, 100);
    box(list, -50, -50, 100, 100, "row");
    // The mask lies around the list's origin at 100, 100, so its light part covers 90 to 110. The
    // row reaches from 50 to 150 and would take all three touches without it.
    list->mask = Mask{holeOf20()};
    EXPECT_EQ(touch(105, 105), "rowb rowe rowt ");
    EXPECT_EQ(touch(115, 100), "");
    EXPECT_EQ(touch(145, 100), "");  // beyond the picture its edge goes on
}

TEST_F(Touch, FocusKeepsTheRestOfATouchForOneObject) {
    auto button = box(stage(), 0, 0, 50, 50, "button");
    auto list = box(stage(), 0, 0, 100, 100, "list");
    touching::handle(Phase::began, {10, 10});
    // From here on the list hears the touch even outside its own area, and the button hears no
    // more of it. The focus ends with the touch, as the last line shows: both hear the next one.
    setTouchFocus(list);
    heard.clear();
    touching::handle(Phase::moved, {300, 300});
    touching::handle(Phase::ended, {300, 300});
    EXPECT_EQ(heard, "listm liste ");
    EXPECT_EQ(touch(10, 10), "listb buttonb liste buttone listt buttont ");
}

TEST_F(Touch, ATapStaysNearItsStart) {
    box(stage(), 0, 0, 100, 100, "a");
    touching::handle(Phase::began, {50, 50});
    // 15 to the side is too far for a tap, and coming back to the start doesn't make it one again.
    touching::handle(Phase::moved, {65, 50});
    touching::handle(Phase::moved, {50, 50});
    touching::handle(Phase::ended, {50, 50});
    EXPECT_EQ(heard, "ab am am ae ");
}

TEST_F(Touch, AShieldThatComesDuringAPressCoversWhatLiesBelow) {
    box(stage(), 0, 0, 50, 50, "row");
    touching::handle(Phase::began, {10, 10});
    // The shield hears an end without a beginning. Nobody gets a tap, since the press and the
    // release met different objects.
    box(stage(), 0, 0, 300, 300, "shield", true);
    touching::handle(Phase::ended, {10, 10});
    EXPECT_EQ(heard, "rowb shielde ");
}

TEST_F(Touch, ATapBetweenTwoRowsBelongsToTheirList) {
    auto list = Group::make(stage());
    listen(list, "list", false);
    box(list, 0, 0, 50, 50, "first");
    box(list, 0, 50, 50, 50, "second");
    touching::handle(Phase::began, {10, 48});
    heard.clear();
    // Pressed on the first row and released on the second, so neither row was tapped. The list was
    // under the finger both times and gets the tap.
    touching::handle(Phase::ended, {10, 52});
    EXPECT_EQ(heard, "seconde liste listt ");
}

TEST_F(Touch, ASliderFollowsTheFingerAndReportsIt) {
    std::vector<double> values;
    auto slider = Slider::make(stage(), 160, 100, 50, [&](double value) { values.push_back(value); });
    // A value set by code isn't reported, so 20 is missing from the values below.
    slider->setValue(20);
    // From 110 to 160 the value grows by 25, so the slider runs from 60 to 260. It keeps following
    // the finger far below itself, stops at 100 on the right, and the release at the same place
    // reports nothing new.
    touching::handle(Phase::began, {110, 105});
    touching::handle(Phase::moved, {160, 300});
    touching::handle(Phase::moved, {900, 300});
    touching::handle(Phase::ended, {900, 300});
    EXPECT_EQ(values, (std::vector<double>{25, 50, 100}));
}

TEST_F(Touch, AnObjectMayRemoveItselfInItsOwnHandler) {
    auto below = box(stage(), 0, 0, 50, 50, "below");
    auto above = box(stage(), 0, 0, 50, 50, "above");
    // The long string makes the handler too big to be kept inside the std::function itself. If
    // remove destroyed the handler while it runs, reading big afterwards would touch freed memory.
    above->onTouch = [&, big = std::string(100, 'x')](TouchEvent&) {
        above->remove();
        below->remove();
        return big.size() != 100;
    };
    // The handler doesn't swallow the touch, but "below" was removed meanwhile and must not hear
    // it either.
    EXPECT_EQ(touch(10, 10), "");
    EXPECT_FALSE(alive(above));
    above->x = 7;  // harmless
    EXPECT_EQ(above->width(), 0);
}

TEST(Display, GroupsMeasureWhatTheyHold) {
    layers::reset();
    auto group = Group::make(stage());
    EXPECT_EQ(group->width(), 0);
    // Hidden objects count towards the size too. This one covers 10 to 30 both ways, and the
    // turned one 95 to 105 across and -5 to 15 down, which makes 95 by 35 together.
    Rectangle::make(group, 10, 10, 20, 20)->visible = false;
    auto turned = Rectangle::make(group, 90, 0, 20, 10);
    turned->rotation = 90;
    Group::make(group, 900, 900);  // empty: takes no room
    EXPECT_NEAR(group->width(), 95, 1e-9);
    EXPECT_NEAR(group->height(), 35, 1e-9);
}

TEST(Display, InsertingMovesAndRefusesCircles) {
    layers::reset();
    auto outer = Group::make(stage()), inner = Group::make(outer);
    auto shape = Rectangle::make(outer, 0, 0, 1, 1);
    inner->insert(shape);
    EXPECT_EQ(shape->parent(), inner.get());
    EXPECT_EQ(outer->children().size(), 1u);
    // The inner group already lies in the outer one, so this would close a circle. It is refused
    // and leaves both where they are.
    inner->insert(outer);
    EXPECT_EQ(outer->parent(), stage().get());
    // Takes down all that the group holds: the shape goes with it, although it lies one group
    // deeper.
    outer->remove();
    EXPECT_FALSE(alive(shape));
    EXPECT_FALSE(alive(Rectangle::make(inner, 0, 0, 1, 1)));
    EXPECT_FALSE(alive(Group::make(nullptr)));
    // Inserting into a removed group must not bring it back to life.
    outer->insert(Rectangle::make(stage(), 0, 0, 1, 1));
    EXPECT_TRUE(outer->children().empty());
}
