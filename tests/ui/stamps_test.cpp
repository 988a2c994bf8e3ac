/*
 * Checks the stamp strip behind its button, a single stamp on the screen, sideways scrolling and
 * the toasts that announce something unlocked. The strip lives in gm->window_ui, and chosen
 * gathers the names it reports. Toasts lie directly on the stage, so they outlast a change of
 * view.
 */
#include "ui/stamps.h"

#include "tests/ui/toolkit.h"
#include "ui/lateral_scroller.h"
#include "ui/unlock_toast.h"

namespace {

class Stamps : public Toolkit {
protected:
    Stamps() : button(newStampButton(screen, [this](const std::string& name) { chosen.push_back(name); })) {}

    // Declared before button, so it exists before the constructor hands out the callback that
    // appends to it, and it is destroyed after button.
    std::vector<std::string> chosen;
    Ref<Image> button;
};

}  // namespace

TEST_F(Stamps, TheButtonOpensAndClosesTheStrip) {
    pressOn(button);
    frames(20);
    // The button moves along with the strip: x is 22 while it is open and 300 when it is closed.
    EXPECT_EQ(button->x, 22);
    pressAt(95, 370);
    pressAt(95, 370);  // locked for a moment
    frames(20);
    pressAt(95, 370);
    EXPECT_EQ(chosen, (std::vector<std::string>{"yoro", "yoro"}));
    pressOn(button);
    pressAt(95, 370);  // sliding out
    frames(20);
    EXPECT_EQ(button->x, 300);
    EXPECT_EQ(chosen.size(), 2u);
    EXPECT_TRUE(gm->window_ui->children().empty());
}

TEST_F(Stamps, TheStripOpensAgainAfterTheViewHasTakenItAway) {
    pressOn(button);
    frames(20);
    // The view may empty its layer without telling the button. The next press has to notice that
    // the strip is gone and open a new one, not try to close the old.
    gm->window_ui->clear();
    pressOn(button);
    frames(20);
    EXPECT_EQ(gm->window_ui->children().size(), 1u);
}

TEST_F(Stamps, AStampStaysTwoSeconds) {
    // An empty name draws nothing. A name that is no known stamp draws the white picture and does
    // not become part of a file path.
    EXPECT_EQ(drawStamp(screen, 50, 50, ""), nullptr);
    auto stamp = drawStamp(screen, 50, 50, "../../secret");
    EXPECT_EQ(stamp->file(), "image/ui/white.png");
    // Two seconds are 120 frames; the stamp is still there after 125 and gone after 128.
    frames(125);
    EXPECT_TRUE(alive(stamp));
    frames(3);
    EXPECT_FALSE(alive(stamp));
}

TEST_F(Stamps, AStripFollowsTheFingerAndGlides) {
    auto area = Rectangle::make(screen, 0, 100, 320, 80);
    auto strip = Group::make(screen);
    setScrollLateral(area, strip, -200);
    auto dragBy = [&](double way) {
        engine->press(200, 140);
        frames(1);
        engine->moveTo(200 + way, 140);
        frames(1);
    };
    // 14 points are too few to start a scroll. The 20 of the next drag move the strip by 15.
    dragBy(-14);
    EXPECT_EQ(strip->x, 0);
    engine->release();
    frames(1);
    dragBy(-20);
    EXPECT_EQ(strip->x, -15);
    engine->release();
    frames(1);
    // After the release each step is nine tenths of the one before: 15, then 13.5. From -15 the
    // glide can add at most 15 / 0.1 = 150, so it comes to rest near -165 and does not reach the
    // limit of -200.
    EXPECT_NEAR(strip->x, -30, 1e-9);
    frames(1);
    EXPECT_NEAR(strip->x, -43.5, 1e-9);
    frames(100);
    EXPECT_GT(strip->x, -200);
    strip->x = -500;
    frames(1);
    EXPECT_EQ(strip->x, -200);

    auto shortStrip = Group::make(screen);
    // With a limit above zero there is nothing to scroll, and the strip is put at the limit
    // itself.
    setScrollLateral(area, shortStrip, 40);
    frames(1);
    EXPECT_EQ(shortStrip->x, 40);
}

TEST_F(Stamps, UnlockToastsStandInRows) {
    // Picks the toasts out of the stage by their height, since the game's layers lie there too.
    auto rows = [] {
        std::vector<double> places;
        for (const auto& each : stage()->children())
            if (each->y >= 70 && each->y < 200) places.push_back(each->y);
        return places;
    };
    bool isOver = false;
    // Neither of these two names makes a toast, and their callbacks stay silent as well, or isOver
    // would be true too early. The others stand 36 points apart, and the first row is free again
    // once they have gone.
    makeRareShopView("campopen_3", [&] { isOver = true; });
    makeRareShopView("newhero_99999", [&] { isOver = true; });
    EXPECT_TRUE(rows().empty());
    makeRareShopView("tutorial", [&] { isOver = true; });
    makeRareShopView("gacha");
    EXPECT_EQ(rows(), (std::vector<double>{70, 106}));
    gm->setView("b");
    frames(180);
    EXPECT_FALSE(isOver);
    frames(10);
    EXPECT_TRUE(isOver);
    makeRareShopView("arena");
    EXPECT_EQ(rows(), std::vector<double>{70});
}
