/*
 * Checks the lifetime of notices, popups and layers that pop in and out: what closes what, which
 * callback runs, and which touches are held back from the view. Notices are counted as stage
 * children beyond those present at the start. The last test opens the gallery pages, where missing
 * pictures would be reported.
 */
#include "tests/faults.h"
#include "tests/harness.h"
#include "tests/ui/toolkit.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/window.h"

namespace {

class Windows : public Toolkit {
protected:
    Windows() : stageBefore(stage()->children().size()) {}
    // Notices lie above the layers of the game.
    std::size_t notices() const { return stage()->children().size() - stageBefore; }

    std::size_t stageBefore;
};

}  // namespace

TEST_F(Windows, ANoticeGivesWayToTheNextAndToEveryWindow) {
    makeNotice("一");
    frames(6);
    makeNotice("二");
    EXPECT_EQ(notices(), 1u);
    // The second notice starts its own time: it is still there after 137 frames and gone after
    // 140.
    frames(137);
    EXPECT_EQ(notices(), 1u);
    frames(3);
    EXPECT_EQ(notices(), 0u);
    makeNotice("三");
    makeGeneralWindow(screen, 160, 240);
    EXPECT_EQ(notices(), 0u);
}

TEST_F(Windows, APopupClosesWithAllThatBelongsToIt) {
    auto holder = Group::make(screen);
    int closed = 0;
    auto popup = makePopupWindow(
        holder, {.height = 200, .close = PopupStyle::Close::cross, .onClose = [&] { closed++; }});
    Group::make(holder);
    frames(15);
    pressAt(160, 400);  // the dimmed rest
    EXPECT_EQ(a().touches, 0);
    // While push is set, the cross calls it instead of closing: closed goes to 10 and the popup
    // stays. Without it the same button closes, calls onClose and empties the holder, including
    // the group added later, but keeps the holder itself.
    popup->push = [&] { closed += 10; };
    pressOn(popup->closeBt);
    EXPECT_EQ(closed, 10);
    EXPECT_EQ(holder->children().size(), 2u);
    popup->push = nullptr;
    // Waits out the cool time of the button, or the second press would be ignored.
    frames(12);
    pressOn(popup->closeBt);
    EXPECT_EQ(closed, 11);
    EXPECT_TRUE(alive(holder) && holder->children().empty());
}

TEST_F(Windows, AShrunkLayerIsReadyForTheNextTime) {
    auto layer = Group::make(screen, 3, 4);
    auto backdrop = Rectangle::make(screen, 0, 0, 10, 10);
    backdrop->alpha = 0.5;
    int done = 0;
    popupWindow(layer, backdrop, 160, 200, 250, Popping::del, [&] { done++; });
    frames(10);
    EXPECT_LT(layer->xScale, 1.1);
    // Touches are held back during the shrinking too. When it ends, position, scale and the
    // backdrop's alpha are back at 3, 1 and 0.5, so the layer can be shown again without being
    // rebuilt.
    pressAt(160, 300);
    EXPECT_EQ(a().touches, 0);
    frames(5);
    EXPECT_EQ(done, 1);
    EXPECT_EQ(layer->x, 3);
    EXPECT_EQ(layer->xScale, 1);
    EXPECT_EQ(backdrop->alpha, 0.5);
    // For a layer that has been removed the callback does not run, so done stays at 1.
    layer->remove();
    popupWindow(layer, backdrop, 160, 200, 250, Popping::set, [&] { done++; });
    frames(20);
    EXPECT_EQ(done, 1);
}

TEST(Gallery, EveryPieceHasItsPictures) {
    mayReport("image/document/");  // downloads come with the first login
    Harness player;
    for (int page = 0; page < 8; page++) {
        ASSERT_TRUE(player.open("mode_gallery", Value::object({{"page", page}})));
        player.frames(30);
    }
}
