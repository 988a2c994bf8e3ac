/*
 * Checks the loading screen: when it offers a way out, when it holds back touches and when it
 * becomes visible. Tests count frames until an alert opens, answer by tapping a button, or measure
 * brightness in a saved picture. At 60 frames a second, half a minute is 1800 frames.
 */
#include "shell/now_loading.h"

#include "engine/picture.h"
#include "engine/system.h"
#include "shell/game_state.h"
#include "tests/shell/small_game.h"

namespace {

class Loading : public SmallGame {
protected:
    Loading() {
        registerView("mode_title_server", [] { return std::make_unique<NotingView>("server", white); });
        gm->setView("a");
        frames(20);
    }
    // Its buttons lie side by side under the middle of the screen.
    void answer(bool second) { tap(second ? 220 : 100, 272); }
    // How bright the middle of the screen is, where the dark band lies.
    int light() {
        engine->savePicture(folder / "shot.png");
        auto pixels = readPng(folder / "shot.png");
        // Reads the third of four bytes of the tenth pixel after the left edge, in the middle row.
        return pixels->bytes[std::size_t(pixels->height / 2 * pixels->width + 10) * 4 + 2];
    }
    int framesUntilOffer() {
        return framesUntil([] { return openAlerts() > 0; }, 4000);
    }
};

}  // namespace

TEST_F(Loading, OffersTheWayOutAfterHalfAMinute) {
    gm->nowLoading->playFunc();
    EXPECT_NEAR(framesUntilOffer(), 1797, 2);
    frames(2000);
    EXPECT_EQ(openAlerts(), 1);  // once
    answer(false);
    ASSERT_EQ(openAlerts(), 0);
    // The first answer keeps waiting and starts a full count anew.
    EXPECT_NEAR(framesUntilOffer(), 1800, 4);
    answer(true);
    frames(20);
    EXPECT_EQ(gm->nowViewName(), "mode_title_server");
}

TEST_F(Loading, AsksNoLongerOnceTheAnswerIsThere) {
    gm->nowLoading->playFunc();
    framesUntilOffer();
    gm->nowLoading->stopFunc();
    EXPECT_EQ(openAlerts(), 0);
}

TEST_F(Loading, DoesNotCountWhileAnotherAlertIsOpen) {
    gm->nowLoading->playFunc();
    frames(1000);
    nativeAlert("", "", {"OK"});
    // The 2000 frames together exceed the limit, yet no offer comes. Afterwards the full 1800 are
    // counted again, not the remaining 800.
    frames(1000);
    tap(160, 250);
    ASSERT_EQ(openAlerts(), 0);
    EXPECT_NEAR(framesUntilOffer(), 1800, 4);
}

TEST_F(Loading, HoldsTouchesWhileItShows) {
    gm->nowLoading->playFunc();
    tap(100, 100);
    EXPECT_EQ(a().touches, 0);
    gm->nowLoading->stopFunc();
    gm->nowLoading->noimgPlayFunc();
    tap(100, 100);
    EXPECT_EQ(a().touches, 2);
}

TEST_F(Loading, ShowsNothingWhenTheAnswerIsQuick) {
    int bright = light();
    gm->nowLoading->playFunc();
    frames(6);
    EXPECT_NEAR(light(), bright, 1);
    // Touches are held back at once, although nothing is visible yet.
    tap(100, 100);
    EXPECT_EQ(a().touches, 0);
    frames(10);
    EXPECT_LT(light(), bright / 2);
    gm->nowLoading->stopFunc();
    // Started again within the same frame, the band is dark without a new delay.
    gm->nowLoading->playFunc();  // the next request of the same wait
    EXPECT_LT(light(), bright / 2);
    gm->nowLoading->stopFunc();
    EXPECT_NEAR(light(), bright, 1);
}
