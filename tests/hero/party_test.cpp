// The road of a party: whom to take along, who stands where, and off to the fight.
#include "localserver/server.h"
#include "server/last_party.h"
#include "server/local_store.h"
#include "shell/game_state.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

const Value firstStage = Value::list({"campaign", 21});

// The tests share one way of working: open the screen with a stage, tap by text or by cell, let
// frames pass, then compare the screen with what lastParty or the local table holds. Each test
// gets a fixture of its own and with it a new Harness.
class Party : public testing::Test {
protected:
    void tap(const std::string& text) {
        EXPECT_TRUE(player.tap(text)) << text;
        player.frames(40);
    }
    // A failed ASSERT leaves only this helper; the test that called it runs on.
    void goOnAlone() { ASSERT_TRUE(player.tapOnceThere("助っ人なしで出撃")); }
    // The hero's cell in the picker; 0 is the one that empties the place.
    void pick(int cell) {
        // Five cells to a row: cell 3 lies at 215, 128, and cell 6 at 105, 194.
        player.tapAt(50 + 55 * (cell % 5), 128 + 66 * (cell / 5));
        player.frames(40);
    }
    // Beneath the place.
    void choose(int place) {
        // The third place is the middle of the row: place 1 gives x 35, place 5 gives 285.
        player.tapAt(160 + 62.5 * (place - 3), 315);
        player.frames(40);
    }

    Harness player;
};

}  // namespace

TEST_F(Party, StandsInItsPlacesAndFightsInThem) {
    player.play("mode_set_party", {.heroes = {10002, 10003}}, firstStage);
    goOnAlone();
    choose(3);
    pick(3);
    // 10001 is there without being named in play, so cell 3 is 10003. Nobody was put in the first
    // place here; 10001 stood there already.
    EXPECT_EQ(lastParty(), (PartyPlaces{10001, 0, 10003, 0, 0}));
    choose(2);
    // The same cell again, so this would be 10003 for a second time.
    pick(3);
    EXPECT_TRUE(player.sees("同じキャラは使えません"));
    tap("batu");
    tap("startA");
    ASSERT_TRUE(player.untilView("mode_battle"));
    // The row leaves out the empty places: 10001, 0, 10003, 0, 0 becomes two numbers.
    EXPECT_EQ(localRow("parties", {{"id = 1"}})["campaign"].text(""), "10001,10003");
}

TEST_F(Party, ASecondTapOnAHeroPressesNothingInWhatFollows) {
    // No frames are asked for between the two taps, which is why pick, with its wait, won't do
    // here.
    auto tapTwice = [&](double x, double y) {
        player.frames(60);
        for (int i = 0; i < 2; i++)
            player.tapAt(x, y);
        player.frames(60);
    };
    player.play("mode_set_party", {.heroes = {10002, 10003, 10004, 10005}}, firstStage);
    goOnAlone();
    choose(2);
    // This is the spot that pick(5) works out: 50 + 55 * 0 and 128 + 66 * 1.
    tapTwice(50, 194);  // beneath him is the first place
    EXPECT_FALSE(player.sees("キャラ変更"));

    player.open("mode_hero");
    tapTwice(40, 240);  // then comes his weapon there
    EXPECT_TRUE(player.sees("omakase"));
}

TEST_F(Party, GoesOffThoughTheLoginHeardOfNone) {
    // Must be ordered before play, as the login happens in there.
    player.server().fail({.requests = 60, .only = "getPartie"});
    player.play("mode_set_party", {}, firstStage);
    goOnAlone();
    choose(1);
    pick(1);
    tap("startA");
    ASSERT_TRUE(player.untilView("mode_battle"));
    EXPECT_EQ(localRow("parties", {{"id = 1"}})["campaign"].text(""), "10001");
}

TEST_F(Party, AHelperTakesTheLastPlace) {
    player.play("mode_home", {.heroes = {10002}});
    // Kept before the screen opens, so that it finds 10002 in the fifth place, the one that the
    // helper is about to take.
    keepLastParty({0, 0, 0, 0, 10002});
    player.open("mode_set_party", firstStage);
    ASSERT_TRUE(player.untilText("助っ人選択"));
    player.frames(30);
    player.tapAt(160, 200);
    ASSERT_TRUE(player.untilText("startA"));
    EXPECT_TRUE(player.sees("frame_friend"));
    EXPECT_EQ(lastParty(), PartyPlaces{}) << "whoever stood there makes room";
    player.frames(10);
    tap("startA");
    EXPECT_TRUE(player.sees("最低1人は選んで下さい")) << "he does not go without the player";
    tap("suketto");
    EXPECT_TRUE(player.untilText("助っ人選択"));

    // An answer with status 200 and an empty object, for one request only: the line is fine, but
    // the hero's data are missing.
    player.server().order(
        Value::parse(R"({"order":"fail","requests":1,"status":200,"only":"proc@otherHero","text":"{}"})"));
    player.frames(30);
    player.tapAt(160, 200);
    ASSERT_TRUE(player.untilText("startA"));
    EXPECT_TRUE(player.sees("HP 0")) << "who he is didn't come, and he comes all the same";
}

TEST_F(Party, WithoutStaminaItStaysHere) {
    player.play("mode_set_party", {}, firstStage);
    goOnAlone();
    game.STAMINA = 2;
    tap("startA");
    EXPECT_TRUE(player.sees("スタミナが足りません"));
    EXPECT_EQ(player.view(), "mode_set_party");
}

TEST_F(Party, WhoIsDownOnTheCrusadeCannotComeAlong) {
    // Keyed by hero number; hp 0 is what makes 10002 unfit to go.
    Value state = Value::object({{"10002", Value::object({{"hp", 0}, {"energy", 0}})}});
    Value enemy = Value::object({{"no", 10005}, {"hp", 40}, {"energy", 10}});
    player.play("mode_set_party", {.heroes = {10002}},
                Value::list({"crusade", "900002", state, Value::list({enemy}),
                             Value::object({{"difficulty", 1}, {"no", 3}, {"power", 500}})}));
    ASSERT_TRUE(player.untilText("BATTLE 2"));
    player.frames(30);
    choose(2);
    pick(2);
    EXPECT_TRUE(player.sees("この仲間は連れていけません"));
}
