/*
 * Drives the developers' motion viewer through the harness: a build for players must refuse it
 * both by name and by key, while the simulator lets one person try on weapons, movements and
 * figures. The second test is one long walk in which each step builds on the state the step before
 * has left, so its order matters.
 */
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

TEST(MotionViewer, IsNotInTheBuildOfPlayers) {
    Harness player;
    player.comeHome();
    EXPECT_FALSE(player.open("mode_testmotion"));
    player.key("m");
    player.frames(120);
    EXPECT_EQ(player.view(), "mode_home");
}

TEST(MotionViewer, ShowsAnybodyInAnything) {
    Harness player({.simulator = true});
    player.comeHome();
    ASSERT_TRUE(player.open("mode_testmotion"));
    ASSERT_TRUE(player.untilText("● 待機"));
    player.frames(90);
    EXPECT_TRUE(player.sees("10001")) << "the first weapon of his kind is in his hand";

    player.tap("No.1010001");
    player.frames(60);
    player.tap("No.2010001");
    player.frames(60);
    std::vector<std::string> worn;  // from above
    // The ending "10001" fits 10001, 2010001 and 1010001 alike, and the limits on x and y keep
    // only the column at the upper left.
    for (const Seen& each : player.seen())
        if (!each.isPicture && each.x < 50 && each.y < 260 && each.text.ends_with("10001"))
            worn.push_back(each.text);
    EXPECT_EQ(worn, (std::vector<std::string>{"10001", "2010001", "1010001"}));

    ASSERT_TRUE(player.tap("通常攻撃"));
    player.frames(30);
    EXPECT_TRUE(player.sees("● 通常攻撃"));
    EXPECT_FALSE(player.sees("● 待機"));

    // Upwards from the first weapon comes the last one.
    player.tapAt(86, 259);
    player.frames(60);
    EXPECT_FALSE(player.sees("No.10001"));

    ASSERT_TRUE(player.tap("ネリス"));
    player.frames(90);
    EXPECT_TRUE(player.sees("No.40001")) << "she carries bows";

    // Two long pulls bring the end of the list of figures into reach.
    player.drag(30, 470, 30, 20, 60);
    player.frames(120);
    player.drag(30, 470, 30, 20, 60);
    player.frames(120);
    player.tapAt(30, 400);
    player.frames(90);
    EXPECT_TRUE(player.sees("テスト")) << "a monster";
    EXPECT_FALSE(player.sees("No.40001")) << "which carries nothing";

    ASSERT_TRUE(player.tap("背景"));
    ASSERT_TRUE(player.tap("リセット"));
    player.frames(60);
    // The movement chosen for the first figure has outlived the change of figures, the other
    // background and the reset.
    EXPECT_TRUE(player.sees("● 通常攻撃"));
    ASSERT_TRUE(player.tap("back"));
    EXPECT_TRUE(player.untilView("mode_home"));
}

}  // namespace
