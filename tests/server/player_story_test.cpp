// How far the player has come, as the device and the server agree on it.
#include "server/player_story.h"

#include "localserver/server.h"
#include "shell/game_state.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

class PlayerStory : public testing::Test {
protected:
    // Server and device both start at story 0 without flags. A higher story left on either side
    // would hide a rise.
    PlayerStory() {
        player.play("mode_title_name", {});
        player.server().order(Value::parse(R"({"order":"player","set":{"story":0,"flags":""}})"));
        game.PLAYERSTORY = 0;
        game.PLAYERFLAG.clear();
    }
    void loseAnswers(int requests) {
        player.server().order(
            Value::object({{"order", "fail"}, {"requests", requests}, {"only", "storySave"}, {"status", 0}}));
    }

    Harness player;
    int calls = 0;
};

}  // namespace

TEST_F(PlayerStory, OnlyRises) {
    setPlayerStory(1500, true, [&] { calls++; });
    EXPECT_EQ(game.PLAYERSTORY, 1500) << "the screens see it at once";
    // The story counts at once, but the callback waits for the server's answer, which needs frames
    // to arrive.
    EXPECT_EQ(calls, 0);
    player.frames(5);
    EXPECT_EQ(calls, 1);
    // 1400 lies below 1500: nothing changes, and the callback runs within the call itself.
    setPlayerStory(1400, true, [&] { calls++; });
    EXPECT_EQ(game.PLAYERSTORY, 1500);
    EXPECT_EQ(calls, 2) << "there is nothing to wait for";
    EXPECT_FALSE(tutorialEndCheck());
    setPlayerStory(10000);
    EXPECT_TRUE(tutorialEndCheck());
}

TEST_F(PlayerStory, WhoWaitsForTheServerMayAskAgain) {
    // The ten lost answers bring up the question. By then the fault is used up, so the tap on yes
    // gets through.
    loseAnswers(10);
    setPlayerStory(1000, true, [&] { calls++; });
    ASSERT_TRUE(player.untilText("もう一度送信します"));
    EXPECT_EQ(calls, 0);
    player.frames(20);
    player.tap("button_yes");
    player.frames(20);
    EXPECT_EQ(calls, 1);
}

TEST_F(PlayerStory, FlagsAreWholeWords) {
    game.PLAYERFLAG = "[gacha1stLook][weaponSet]";
    // "gacha1st" begins "gacha1stLook", so a search without the brackets would find it wrongly.
    EXPECT_FALSE(checkPlayerFlags("gacha1st"));
    EXPECT_TRUE(checkPlayerFlags("weaponSet"));
    setPlayerFlags("gacha1st");
    // Setting a flag twice adds it once.
    setPlayerFlags("gacha1st");
    EXPECT_EQ(game.PLAYERFLAG, "[gacha1stLook][weaponSet][gacha1st]");
    game.PLAYERFLAG.clear();
    setPlayerFlags("[a][b]");
    EXPECT_EQ(game.PLAYERFLAG, "[a][b]");
}

TEST_F(PlayerStory, AFlagStaysWhileAnotherOneIsSaved) {
    game.PLAYERFLAG = "[a]";
    // The save of "late" is slow and fails, so that of "early" overlaps it. Neither may wipe out
    // the other's flag.
    player.server().fail({.requests = 4, .answer = {.status = 0, .delay = 200}, .only = "late"});
    setPlayerFlags("late", true);
    setPlayerFlags("early", true);
    player.frames(20);
    EXPECT_TRUE(checkPlayerFlags("early"));
    EXPECT_TRUE(checkPlayerFlags("late"));
}
