// The ways from the home into a fight: over the campaign's map, and by the special quests.
#include "engine/network.h"
#include "engine/system.h"
#include "localserver/server.h"
#include "server/loaders.h"
#include "server/request.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "tests/played.h"

namespace {

// Puts a player into a view with a chosen past, and takes a chosen stage from the choice of
// helpers into the battle.
class Adventures : public PlayedTest {
protected:
    // With these stages cleared.
    void go(const std::string& view, const std::vector<int>& cleared, const Value& post = Value::object()) {
        // Each stage is noted with a 3 under its number: {21} becomes
        // {"notes":{"stages":{"21":3}}}. An empty list gives an empty object, a player who has
        // cleared nothing.
        Value stages = Value::object();
        for (int stage : cleared)
            stages.set(std::to_string(stage), 3);
        Value set = Value::object({{"notes", Value::object({{"stages", stages}})}});
        player.play(view, {.set = set}, post);
        player.frames(90);
    }
    void fightFromParty() {
        // A failed ASSERT leaves only this function, not the test that called it, so calls belong
        // at the end of a test.
        ASSERT_TRUE(player.tapOnceThere("助っ人なしで出撃"));
        tap("startA");
        EXPECT_TRUE(player.untilView("mode_battle"));
    }
};

}  // namespace

TEST_F(Adventures, LeadOverTheMap) {
    go("mode_home", {21});
    player.tapAt(82, 450);  // the footer's second tab
    ASSERT_TRUE(player.untilView("mode_adventure"));
    player.frames(60);
    tap("main");
    ASSERT_TRUE(player.tapOnceThere("ココリ村"));
    tap("村の物忘れ");
    ASSERT_TRUE(player.tapOnceThere("出現エネミー", "start_camp"));
    fightFromParty();
}

TEST_F(Adventures, LeadToTheSpecialQuests) {
    go("mode_adventure", {}, Value::object({{"phase", 30}}));
    // The countdown serves as the handle here, because the quest itself changes with the day.
    ASSERT_TRUE(player.tapOnceThere("終了まで"));  // the one of today
    tap("初級");
    tap("start_camp");
    fightFromParty();
}

TEST_F(Adventures, ABossWhoStaysHasNoCountdown) {
    go("mode_adventure", {103}, Value::object({{"phase", 30}}));
    tap("再戦");
    tap("角の手入れ");
    EXPECT_TRUE(player.sees("上級"));
    // The countdown marks quests that will end, as in the test above. The difficulty is checked
    // first, so that its absence isn't merely that of a list that never opened.
    EXPECT_FALSE(player.sees("終了まで"));
}

TEST_F(Adventures, AClosedPlaceOpensNothing) {
    go("mode_map", {21});
    player.tapAt(160, 120);
    player.frames(60);
    // batu closes the list of stages, so without it no list has opened.
    EXPECT_FALSE(player.sees("batu"));
}

// The star that offers one fight a day has a wide area to tap.
TEST_F(Adventures, ANameLeadsToItsPlaceBesideAStar) {
    go("mode_map", {343, 344, 351, 352, 353}, Value::object({{"startChapterNo", 3}}));
    ASSERT_TRUE(player.tapOnceThere("skip"));
    player.frames(240);
    player.tapAt(180, 175);  // 王の寝所, left of its middle
    EXPECT_TRUE(player.untilText("名なしの王", 200)) << player.view();
}

TEST_F(Adventures, TheListOfStagesTakesThePlaceOfTheChapters) {
    go("mode_map", {21});
    EXPECT_TRUE(player.sees("はじまりの森"));
    // The chapter's name is the sign to watch: it is there before, gone while the stages are
    // listed, and back once batu has closed them.
    tap("ココリ村");
    ASSERT_TRUE(player.sees("村の物忘れ"));
    EXPECT_FALSE(player.sees("はじまりの森"));
    tap("batu");
    EXPECT_TRUE(player.sees("はじまりの森"));
}

TEST_F(Adventures, WhoeverKnowsThePlaceTakesNoTapsFromItsStages) {
    struct Moment {
        // How long to wait after the list has opened, which decides where he is when the finger
        // comes down.
        int frames;
        double y;
    };
    // He passes before the third row, and in the end speaks beneath the fourth.
    for (auto [frames, y] : {Moment{0, 227}, Moment{120, 290}}) {
        // Each round starts anew, since the tap of the round before has opened a stage.
        go("mode_map", {21, 31, 41, 51, 101, 102, 103, 211, 212, 213});
        tap("つり橋のたもと");
        player.frames(frames);
        player.tapAt(88, y);
        player.frames(60);
        EXPECT_TRUE(player.sees("出現エネミー")) << y;
    }
}

TEST_F(Adventures, AStageWhoseAnswerIsLostCanBeTappedAgain) {
    go("mode_map", {21});
    // Only the request for the list fails; the others still get through. The count is far above
    // what one tap needs, so that repeated tries fail as well.
    player.server().fail({.requests = 100, .answer = {.status = 500}, .only = "t@info"});
    tap("ココリ村");
    EXPECT_TRUE(player.sees("通信エラーが発生しました"));
    // Zero requests takes back what is left of the fault, so the next tap is answered.
    player.server().fail({.requests = 0});
    tap("ココリ村");
    player.server().fail({.requests = 1000, .only = "t@prepare"});
    tap("村の物忘れ");
    // The list is gone while the stage is being prepared, so this has to wait for it and can't
    // look just once.
    EXPECT_TRUE(player.until([&] { return player.sees("村の物忘れ"); })) << "the list comes back";
    player.server().fail({.requests = 0});
    player.frames(300);
    tap("村の物忘れ");
    EXPECT_TRUE(player.untilText("出現エネミー"));
}

TEST_F(Adventures, OnceMoreOpensTheStageAgain) {
    Value again =
        Value::object({{"replayChapterNo", 1}, {"replayStartMapNo", 20}, {"replayStartStageNo", 21}});
    Value post = again;
    // The three numbers stand in the post twice, at its top and again under replayPost.
    post.set("replayPost", again);
    go("mode_map", {21}, post);
    EXPECT_TRUE(player.untilText("出現エネミー"));
}

TEST_F(Adventures, AnotherChapterIsPickedOnTheDial) {
    go("mode_map", {21, 31, 41, 42, 51, 52, 53, 101, 102, 103});
    // No chapter was named when the map was opened; the cleared stages alone decide that it begins
    // here. The music is checked with it, as it belongs to the same place.
    EXPECT_TRUE(player.sees("風鳴りの谷-1"));
    EXPECT_EQ(gameMaster().bgm->filename, "bgm/valley.wav");
    tap("bt_chapterSelect");
    tap("1章");
    ASSERT_TRUE(player.untilText("はじまりの森"));
    // The forgotten road waits there, and a story with it.
    ASSERT_TRUE(player.tapOnceThere("skip"));
    EXPECT_TRUE(player.untilText("忘れられた小道"));
}

// The plates stand side by side, so most fingers come down on one.
TEST_F(Adventures, TheDialTurnsWhereverTheFingerComesDown) {
    // Where a finger comes down and where it leaves, each starting on another part of the dial.
    struct Way {
        double fromX, fromY, toX, toY;
    };
    go("mode_map", {453}, Value::object({{"startChapterNo", 5}}));
    player.frames(60);
    tap("bt_chapterSelect");
    for (auto [fromX, fromY, toX, toY] : {Way{290, 318, 233, 361}, Way{255, 329, 233, 396},
                                          Way{233, 361, 255, 427}, Way{272, 321, 231, 370}}) {
        ASSERT_FALSE(player.sees("1章"));
        player.drag(fromX, fromY, toX, toY, 400);
        player.frames(60);
        EXPECT_TRUE(player.sees("1章")) << fromX;
        // The same way back, so each round ends at chapter 5 again and the next can begin by
        // asserting that chapter 1 is out of sight.
        player.drag(toX, toY, fromX, fromY, 400);
        player.frames(60);
        EXPECT_TRUE(player.sees("5章")) << fromX;
    }
    // A drag that reached the map behind the dial could have turned it to another part.
    EXPECT_TRUE(player.sees("しじまの城-1")) << "the map behind it stays";
}

TEST_F(Adventures, AChapterThatDoesNotComeLeavesTheOldOneAsItWas) {
    go("mode_map", {453}, Value::object({{"startChapterNo", 5}}));
    // The right edge turns the map to its second part. Leaving the first matters: only then can
    // the tap on the left edge further down show that the old map still turns.
    player.tapAt(303, 240);
    player.frames(60);
    ASSERT_TRUE(player.sees("しじまの城-2"));
    tap("bt_chapterSelect");
    player.server().fail({.requests = 1000, .only = "t@map"});
    tap("4章");
    // The map is touched only when no request is under way any more, so the failure has run its
    // full course.
    player.until([] { return openRequests() == 0; });
    player.frames(300);
    player.tapAt(17, 240);
    player.frames(60);
    EXPECT_TRUE(player.sees("しじまの城-1"));
}

TEST_F(Adventures, AnEventRunsOnceThoughTheServerHearsNothingOfIt) {
    go("mode_home", {453, 553});
    // Each report that the event has ended is lost, so the game itself has to remember that it has
    // run.
    player.server().fail({.requests = 1000, .only = "t@advend"});
    player.heard();
    player.open("mode_map", Value::object({{"startChapterNo", 5}}));
    player.frames(600);
    // The steps are heard once per run, which makes their number the number of runs; the 600
    // frames leave time for a second.
    EXPECT_EQ(std::ranges::count(player.heard(), "sound/ui/steps.wav", &Heard::file), 1);
}

// A scene that is told on the map comes once by itself.
TEST_F(Adventures, NobodyLeavesTheMapBeforeItsSceneHasBegun) {
    go("mode_home", {101, 102, 103});
    player.open("mode_map", Value::object({{"startChapterNo", 1}}));
    // Six frames are too few for the scene to begin. The tap on the footer that follows must not
    // lead away, or the skip awaited next would never appear.
    player.frames(6);
    player.tapAt(29, 450);
    ASSERT_TRUE(player.tapOnceThere("skip"));
    ASSERT_TRUE(player.tapOnceThere("王の切り株"));
    tap("ふりかえる");
    std::vector<std::string> moments;
    // The headings of the scenes all end in 時, and their order on the screen is the order in which
    // they are told.
    for (const Seen& each : player.seen())
        if (each.text.ends_with("時")) moments.push_back(each.text);
    EXPECT_EQ(moments, (std::vector<std::string>{"バトルスタート時", "WAVE 3 開始時", "WAVE 3 開始時",
                                                 "バトル勝利時"}));
    // Dragging up by 200 brings the end of the list into view.
    player.drag(160, 300, 160, 100, 400);
    tap("忘れ角の王");  // the last one, that of the map
    EXPECT_TRUE(player.untilText("skip"));
}

// Some servers tell of events only where a chapter is named.
TEST_F(Adventures, TheMapAsksWhatHappensInItsChapter) {
    go("mode_home", {21});
    // The filter lets this answer go only to a request that names chapter 1. The map is opened
    // without a chapter, so it has to add that by itself.
    player.server().fail(
        {.answer = {.body = R"({"result":"OK","adv":{"id":1,"no":1,"campno":1,"timing":"mapInit",)"
                            R"("data":"{\"1\":{\"adv\":1101}}"}})"},
         .only = "&cno@1"});
    player.open("mode_map");
    EXPECT_TRUE(player.untilText("skip"));
}

// While something happens on the map, header and footer are hidden.
TEST_F(Adventures, WhoeverIsCalledAwayFromAnEventHasHisFooterAgain) {
    go("mode_home", {101, 102, 103});
    player.open("mode_map", Value::object({{"startChapterNo", 1}}));
    ASSERT_TRUE(player.untilText("skip"));
    // Comes in the middle of the event, while the footer is still hidden. The tap on its second
    // tab at the end works only if it has been brought back.
    alertJump("長い間どこへ", "mode_home");
    player.frames(30);
    tap("button_yes");
    ASSERT_TRUE(player.untilView("mode_home"));
    player.frames(90);
    player.tapAt(82, 450);
    EXPECT_TRUE(player.untilView("mode_adventure", 120));
}

TEST_F(Adventures, AnEventThatTheServerDoesNotSettleLeadsHome) {
    // The event asks for stage 21 to be cleared, which the game must have settled by the server.
    // Its data is JSON kept as text within JSON, hence the escaped quotes.
    const std::string event = R"({"result":"OK","chap":{"no":1},"adv":{"id":1,"no":5,"campno":1,)"
                              R"("timing":"mapInit","data":"{\"1\":{\"clear\":21}}"}})";
    // Once the server answers and refuses, once no answer comes at all; both have to end in the
    // same place.
    for (const HttpAnswer& answer : {HttpAnswer{.body = R"({"result":"error"})"}, HttpAnswer{.status = 0}}) {
        go("mode_home", {});
        player.server().fail({.requests = 2, .answer = {.body = event}, .only = "t@map"});
        player.server().fail({.requests = 100, .answer = answer, .only = "t@advclear"});
        player.open("mode_map");
        // The map has to be reached first, because the player starts in mode_home and the next
        // check could otherwise be met without any event.
        ASSERT_TRUE(player.untilView("mode_map"));
        EXPECT_TRUE(player.untilView("mode_home")) << answer.status;
        // Clears what is left of the hundred, or the next round would begin with faults of this
        // one.
        player.server().fail({.requests = 0});
    }
}

// Who builds the game can go on where a player is stopped.
TEST(Adventure, ADeveloperPlaysAClosedQuestAndNeedsNoRoom) {
    // Whether it is a developer's build is settled when the harness is made, so each round makes
    // its own and the shared player isn't used.
    for (bool isDeveloper : {false, true}) {
        Harness player({.simulator = isDeveloper});
        player.play("mode_map", {.set = Value::parse(R"({"notes":{"stages":{"21":3}}})")});
        player.frames(90);
        player.server().fail({.answer = {.body = R"({"name":"村","list":{"1":{"no":21,"name":"済んだ用事",)"
                                                 R"("type":-2,"star":1,"stamina":5}}})"},
                              .only = "t@info"});
        player.tap("ココリ村");
        ASSERT_TRUE(player.tapOnceThere("済んだ用事"));
        player.frames(5);
        // Both are told that the quest is closed, and the notice is looked for after a few frames
        // only. What differs comes later: the developer's stage opens all the same.
        EXPECT_TRUE(player.sees("クリア済みです"));
        player.frames(60);
        EXPECT_EQ(player.sees("出現エネミー"), isDeveloper);
        tellRoomRefused({});
        EXPECT_EQ(isOpen(game.ALERT), !isDeveloper);
    }
}

TEST_F(Adventures, ABoardWithManyDropsTellsWhatTheFightIsAndCosts) {
    // Calls play directly, because go can't give the player items and this room needs its key.
    player.play("mode_adventure", {.items = {{29030001, 1}}},
                Value::object({{"phase", 30}, {"stage", "stage3"}}));
    player.frames(90);
    tap("石の宝物庫");
    tap("button_yes");
    tap("初級");
    ASSERT_TRUE(player.sees("ドロップ"));
    EXPECT_TRUE(player.sees("石の宝物庫"));
    EXPECT_TRUE(player.sees("icon_stamina"));
}

TEST_F(Adventures, AKeyThatOpenedARoomIsGone) {
    constexpr int key = 29030001;
    // Two keys, so that the count afterwards tells one key spent from all of them taken: 2 becomes
    // 1.
    player.play("mode_adventure", {.items = {{key, 2}}}, Value::object({{"phase", 30}, {"stage", "stage3"}}));
    player.frames(90);
    EXPECT_EQ(ownedCount(key), 2);
    tap("石の宝物庫");
    tap("button_yes");
    // Waiting for the opened room comes first, as the key is counted only once the server has
    // answered.
    EXPECT_TRUE(player.untilText("初級"));
    EXPECT_EQ(ownedCount(key), 1);
}

TEST_F(Adventures, APartyWhoseHelpersDoNotAnswerCanTurnBack) {
    go("mode_home", {});
    player.server().fail({.requests = 100, .only = "t@coopMember"});
    player.open("mode_set_party", Value::list({"campaign", 21}));
    ASSERT_TRUE(player.untilText("back"));
    // Long enough for the request to fail again and again before the player turns back.
    player.frames(600);
    player.server().fail({.requests = 0});
    tap("back");
    // The party was opened from the home, yet back leads to the map, since the post names a stage
    // of the campaign.
    EXPECT_TRUE(player.untilView("mode_map"));
}

// The first answer may come while the screen is still fading in.
TEST_F(Adventures, WhoeverIsRefusedAtTheDoorComesHome) {
    // The view to open, the request that is refused there, what the view is opened with, and the
    // view where the player should end up.
    struct Door {
        const char *view, *request;
        Value post;
        const char* way;
    };
    // The way out depends on what the party was meant for: "arena,1,9,1" leads home and
    // "ordeal,1,9,1" to mode_adventure, though view and refused request are the same.
    for (const auto& [view, request, post, way] :
         {Door{"mode_map", "t@map", {}, "mode_home"},
          Door{"mode_adventure", "ordeal.php", Value::object({{"phase", 30}}), "mode_home"},
          Door{"mode_set_party", "t@coopMember", Value::list({"campaign", 99999}), "mode_home"},
          Door{"mode_set_party", "t@coopMember", Value::list({"ordeal", "arena,1,9,1"}), "mode_home"},
          Door{"mode_set_party", "t@coopMember", Value::list({"ordeal", "ordeal,1,9,1"}),
               "mode_adventure"}}) {
        go("mode_home", {});
        player.server().fail({.answer = {.body = R"({"result":"NG"})"}, .only = request});
        player.open(view, post);
        EXPECT_TRUE(player.untilView(way, 300)) << view;
    }
}

TEST_F(Adventures, AFestivalTellsWhatItPaysAndWhere) {
    go("mode_adventure", {}, Value::object({{"phase", 30}, {"stage", "stage2"}}));
    tap("終了まで");
    ASSERT_TRUE(player.tapOnceThere("商店へ", "詳細"));
    EXPECT_TRUE(player.sees("所持夜市P"));
    // The details have to be closed before the button for the shop is tapped on the board itself.
    tap("batu");
    tap("商店へ");
    EXPECT_TRUE(player.untilView("mode_shop"));
}
