// The demonstration fight of the beginning: nothing to tap but its stories, and always the same end.
#include "tests/harness.h"

#include <gtest/gtest.h>

TEST(Demo, TheSecondOneWinsByItselfAndGoesOn) {
    Harness player;
    Value post = Value::object(
        {{"mode", "demo"}, {"demoCase", 2}, {"endScene", "mode_home"}, {"endScenePost", Value::object()}});
    player.play("mode_battle", {}, post);
    for (const char* words : {"動かないで！", "つよーい！"}) {
        // Ends the test if the words don't come, rather than tap a skip that may not be there.
        ASSERT_TRUE(player.untilText(words, 9000));
        player.frames(60);
        player.tap("skip");
    }
    EXPECT_TRUE(player.untilView("mode_home"));
}

TEST(Demo, TheFirstOneIsPlayedLikeAFilm) {
    Harness player;
    // No demoCase this time, and no tap follows: the fight has to reach its end alone.
    Value post =
        Value::object({{"mode", "demo"}, {"endScene", "mode_home"}, {"endScenePost", Value::object()}});
    player.play("mode_battle", {}, post);
    // Each wait begins where the last one ended, so words that came and went too early would be
    // missed.
    for (const char* words : {"ノクテア", "しじまのとばり", "灯火の連斬", "まだ、立ってる"})
        EXPECT_TRUE(player.untilText(words, 2000)) << words;
    EXPECT_TRUE(player.untilView("mode_home", 1000));
}
