// The town: where its places lead, and its first visit.
#include "localserver/server.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// Enters the town with a chosen level, story and set of flags, and checks which places let the
// player in and whether the guide of the first visit appears. The flag [kingdom1st], given unless
// a test says otherwise, marks that visit as done and keeps the guide away. What the server says
// of the town is changed after entering, so those tests open the town a second time.
class Town : public testing::Test {
protected:
    void enter(int level, int story = 10000, const char* flags = "[kingdom1st]") {
        player.play("mode_kingdom", {.story = story, .flags = flags, .set = Value::object({{"lv", level}})});
        player.frames(90);
    }
    bool isGuided() const { return player.sees("hoverna@emi") || player.sees("hoverna@wara"); }

    Harness player;
};

}  // namespace

TEST_F(Town, AClosedPlaceTellsWhy) {
    enter(1);
    player.tap("討伐依頼");
    EXPECT_TRUE(player.sees("Lv5で開放"));
    EXPECT_EQ(player.view(), "mode_kingdom");
    EXPECT_FALSE(player.sees("旅商人"));
    EXPECT_FALSE(player.sees("kingdom_merchant"));
}

TEST_F(Town, TheMerchantIsThereWhileHeStays) {
    enter(1);
    player.server().order(Value::parse(R"({"order":"merchant","for":600})"));
    player.open("mode_kingdom");
    player.frames(60);
    EXPECT_TRUE(player.sees("kingdom_merchant"));
    EXPECT_TRUE(player.tap("旅商人"));
    EXPECT_TRUE(player.untilView("mode_shop"));
}

TEST_F(Town, WithoutAWordOfTheServerAllIsClosed) {
    enter(1);
    player.server().fail({.answer = {.body = "{}"}, .only = "kingdom"});
    player.open("mode_kingdom");
    player.frames(60);
    for (const char* place : {"黄金商会", "フレンド", "討伐依頼"}) {
        player.tap(place);
        EXPECT_TRUE(player.sees("今は行けません")) << place;
        // All three places expect the same words, so each message gets time to go before the next
        // tap.
        player.frames(200);
    }
}

TEST_F(Town, IsShownToWhoComesFirst) {
    enter(1, 10000, "[gacha1st]");
    // The town opens anew before the server has heard that she has come to the end.
    player.server().fail({.requests = 4, .answer = {.status = 0, .delay = 200}, .only = "flagsSave"});
    for (int page = 1; page <= 10; page++) {
        EXPECT_TRUE(isGuided()) << page;
        player.tapAt(100, 135);  // a place, which the guide covers
        player.frames(30);
    }
    player.frames(90);
    // Ten taps on a place have not left the town: the guide caught them.
    EXPECT_EQ(player.view(), "mode_kingdom");
    EXPECT_FALSE(isGuided());
    EXPECT_NE(player.get("PLAYERFLAG").text("").find("[kingdom1st]"), std::string::npos);
}

TEST_F(Town, IsNotShownDuringTheTutorial) {
    // The flags are those of the test above; only the story differs, so it alone holds the guide
    // back.
    enter(1, 7777, "[gacha1st]");
    EXPECT_FALSE(isGuided());
}
