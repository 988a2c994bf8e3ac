// A button reacts wherever a player sees it: also at the edge of its picture, and where a face or a name
// stands for it.
#include "tests/harness.h"

#include <gtest/gtest.h>

TEST(Reach, GoesAsFarAsWhatIsDrawn) {
    Harness player;
    struct Touch {
        const char* view;
        const char* way;  // tapped before; empty: nothing
        double x, y;
        const char* opens;  // a text
    };
    const Touch touches[] = {
        {"mode_home", "", 190, 4, "ジェイルの購入"},                    // the plus beside the gems
        {"mode_home", "", 300, 4, "スタミナ回復"},                      // and beside the stamina
        {"mode_map", "", 60, 246, "はじめの一歩"},                      // the top of a place
        {"mode_kingdom", "", 36, 95, "フォロワー"},                     // the end of a name
        {"mode_hero", "レント", 20, 228, "装備する"},                   // the weapon above its button
        {"mode_set_party", "助っ人なしで出撃", 35, 200, "キャラ変更"},  // the hero above his
    };
    ASSERT_TRUE(player.play("mode_home", {.flags = "[kingdom1st]"}));
    for (const Touch& touch : touches) {
        bool isParty = touch.view == std::string("mode_set_party");
        ASSERT_TRUE(player.open(touch.view, Value::parse(isParty ? R"(["campaign", 21])" : "{}")));
        player.frames(120);
        if (*touch.way) player.tapOnceThere(touch.way);
        EXPECT_FALSE(player.sees(touch.opens)) << touch.opens;
        player.tapAt(touch.x, touch.y);
        EXPECT_TRUE(player.untilText(touch.opens, 200)) << touch.opens;
    }
}

TEST(Reach, OfASecondTapEndsAtTheCross) {
    Harness player;
    ASSERT_TRUE(player.play("mode_home", {}));
    player.frames(90);
    player.tapAt(300, 12);
    ASSERT_TRUE(player.untilText("スタミナ回復"));
    player.frames(30);
    for (int i = 0; i < 2; i++)
        player.tapAt(277, 93);  // beneath it is the menu
    player.frames(60);
    EXPECT_FALSE(player.sees("スタミナ回復"));
    EXPECT_FALSE(player.sees("ジェイル詳細"));
}
