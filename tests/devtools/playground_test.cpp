// The developers' playground: who gets in, and that each of its buttons shows something.
#include "shell/setting.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

// Both ways in are tried: opening it by name is refused, and the key leaves the player at home.
TEST(Playground, IsNotInTheBuildOfPlayers) {
    Harness player;
    player.comeHome();
    EXPECT_FALSE(player.open("mode_harlen"));
    player.key("i");
    player.frames(120);
    EXPECT_EQ(player.view(), "mode_home");
}

TEST(Playground, ShowsEachPresentationByItself) {
    Harness player({.simulator = true});
    player.comeHome();
    player.frames(60);
    setting().sandbox = true;  // until the next start
    player.key("i");
    ASSERT_TRUE(player.untilView("mode_harlen"));
    ASSERT_TRUE(player.untilText("リザルト"));
    player.frames(60);
    // The first entry spells out std::pair because the braces of the others give the compiler no
    // type to deduce.
    for (auto [button, words] : {std::pair("WAVE演出", "FINAL WAVE"),
                                 {"旅商人", "旅商人がやってきました"},
                                 {"端末情報", "platformName:Android"},
                                 {"アナリティクス", "category => テスト"}}) {
        EXPECT_TRUE(player.tap(button)) << button;
        EXPECT_TRUE(player.untilText(words, 120)) << button;
        // Lets one presentation run out before the next button is tapped.
        player.frames(200);
    }
    // A window is still open after the loop and has to be closed before the button for the result
    // can be tapped.
    EXPECT_TRUE(player.tap("button_yes"));
    player.frames(60);
    EXPECT_TRUE(player.tap("リザルト"));
    ASSERT_TRUE(player.untilText("活躍"));
    player.frames(60);
    EXPECT_TRUE(player.tap("next"));
    EXPECT_TRUE(player.untilView("mode_home"));
}
