// What is celebrated over any screen: a new party level, and heroes who join.
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "tests/harness.h"
#include "windows/level_up.h"
#include "windows/new_hero.h"

#include <gtest/gtest.h>

// The reply mixes strings and numbers ("12" beside 41), and both must arrive as numbers. No frame
// runs between the two calls and the first checks, so the game state has to change at once and not
// with the animation. The view ignores a tap after 60 frames and is still there 10 frames later; a
// tap at frame 100 closes it.
TEST(Celebrations, ALevelCountsAtOnceAndIsShownToItsEnd) {
    Harness player;
    player.play("mode_home", {});
    player.frames(60);
    Value reply = Value::parse(R"({"levelup":{"bLv":"11","aLv":"12","bStaminaMax":40,"aStaminaMax":"42",
                                              "aStamina":41,"bUnitLv":20,"aUnitLv":22}})");
    takeLevelUp(reply);
    makeLevelUpView(reply);
    EXPECT_EQ(game.LEVEL, 12);
    EXPECT_EQ(game.UNITLV, 22);
    EXPECT_EQ(game.STAMINA, 41);
    EXPECT_EQ(game.STAMINA_MAX, 42);
    player.frames(60);
    player.tapAt(160, 400);
    player.frames(10);
    EXPECT_TRUE(player.sees("装備の最大熟練Lv")) << "closed too early";
    player.frames(30);
    player.tapAt(160, 400);
    player.frames(10);
    EXPECT_FALSE(player.sees("装備の最大熟練Lv"));
}

TEST(Celebrations, TheMusicComesBackAfterTheLastOfTwoHeroes) {
    Harness player;
    player.play("mode_home", {});
    player.frames(60);
    // A reference, so the checks below read the current volume and not a copy. The value 0.5 is
    // what has to return at the end.
    double& volume = gameMaster().bgm->volume;
    volume = 0.5;
    stagingHeroes(Value::parse(R"([{"type":"newHero","no":10002}])").items());
    player.frames(30);
    bool isOver = false;
    // The second hero is staged 30 frames after the first, before any tap, and only this call
    // carries a callback. The music must stay at 0 until then and may come back only when the
    // callback has run.
    stagingHeroes(Value::parse(R"([{"type":"newHero","no":10003}])").items(), [&] { isOver = true; });
    player.frames(150);
    EXPECT_TRUE(player.sees("が仲間になりました"));
    EXPECT_EQ(volume, 0);
    player.tapAt(160, 400);
    player.frames(30);
    EXPECT_TRUE(player.tap("batu"));
    player.frames(30);
    // Neither the first tap nor closing with "batu" ends the scene; it takes one more tap.
    EXPECT_FALSE(isOver);
    player.tapAt(160, 400);
    player.frames(90);
    EXPECT_TRUE(isOver);
    EXPECT_EQ(volume, 0.5);
}

TEST(Celebrations, ARiseInRankIsToldWithoutAnotherIntroduction) {
    Harness player;
    player.play("mode_home", {});
    player.frames(60);
    bool isOver = false;
    // A rise in rank needs a single tap to reach the callback, where a new hero above needs a tap,
    // "batu" and another tap.
    stagingHeroes(Value::parse(R"([{"type":"rankUp","no":10002,"rank":3}])").items(), [&] { isOver = true; });
    player.frames(150);
    EXPECT_TRUE(player.sees("のランクが3に上がりました"));
    player.tapAt(160, 400);
    player.frames(90);
    EXPECT_TRUE(isOver);
}
