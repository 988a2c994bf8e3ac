// A fight as a player goes through it, from the server's word to the reward, on good lines and bad ones.
#include "engine/files.h"
#include "engine/sound.h"
#include "localserver/server.h"
#include "server/local_store.h"
#include "shell/command.h"
#include "shell/game_state.h"
#include "tests/agreement.h"
#include "tests/engine/folder.h"
#include "tests/faults.h"
#include "tests/harness.h"
#include "tools/folders.h"

#include <gtest/gtest.h>

namespace {

// Stages by their campaign numbers. The middle one is meant to be lost and opens the last.
constexpr int firstStage = 31, lostOnPurpose = 244, nextStage = 251;
// An upper limit for waiting, so a fight that never ends fails its test instead of hanging.
constexpr int longFight = 20000;  // frames

Value postFor(const std::string& mode, int opponent) {
    return Value::object({{"mode", mode},
                          {"cid", std::to_string(opponent)},
                          {"referencePt", "campaign"},
                          {"endScene", "mode_home"},
                          {"endScenePost", Value::object()}});
}

// A player with a device folder and a server folder that outlive the running program. The tests
// disturb the line at a chosen moment and then look at what device and server have kept, often
// after startAnew.
class BattleRoad : public testing::Test {
protected:
    ~BattleRoad() override {
        // Members live until this body is done, so the program has to be ended by hand before its
        // folders are removed.
        player.reset();
        std::filesystem::remove_all(folder);
    }
    // The program ends, and starts again on the same device.
    void startAnew() {
        // The old program ends first. The assignment alone would build the new one while the old
        // still had the same folders open.
        player.reset();
        player = std::make_unique<Harness>(
            Harness::Options{.documents = folder / "device", .serverState = folder / "server"});
    }
    // Gives the player a cleared stage so that the wanted one is open, passes over the story and
    // lets the fight run by itself.
    void fight(int stage, int clearedBefore) {
        Value stages = Value::object({{std::to_string(clearedBefore), 3}});
        Value set = Value::object({{"notes", Value::object({{"stages", stages}})}});
        player->play("mode_battle", {.set = set}, postFor("campaign", stage));
        player->frames(60);
        player->tap("skip");
        player->frames(60);
        player->tap("AUTO");
    }
    // The server's answer to the start is replaced by one with a limit of 1 second and an enemy of
    // level 30, so time runs out before anything is decided.
    void loseInASecond() {
        Value start = Value::object({{"result", "OK"},
                                     {"timeLimit", 1},
                                     {"wave", R"({"1":{"1":{"no":20001,"lv":30,"color":1,"rank":1}}})"}});
        player->play("mode_home", {});
        player->server().order(Value::object(
            {{"order", "fail"}, {"status", 200}, {"text", start.dump()}, {"only", "tacticstraining.php"}}));
        player->open("mode_battle", postFor("challenge", 101));
    }
    bool comesTo(const std::string& text) { return player->untilText(text, longFight); }
    // With carriedOut the server does its work and only the answer is lost; without it nothing
    // happens there either. 1000 requests are enough to outlast the client's own repeats, so the
    // fault lasts until mendTheLine.
    void loseTheLine(bool carriedOut) {
        player->server().fail({.requests = 1000, .only = "proc_campaign.php", .carriedOut = carriedOut});
    }
    void mendTheLine() { player->server().fail({.requests = 0}); }

    const std::filesystem::path folder = testFolder("battle_road");
    // The comma empties the folder before the program starts in it, since a run that broke off may
    // have left something. folder is declared first because members are built in that order.
    std::unique_ptr<Harness> player =
        (std::filesystem::remove_all(folder),
         std::make_unique<Harness>(
             Harness::Options{.documents = folder / "device", .serverState = folder / "server"}));
};

}  // namespace

TEST_F(BattleRoad, WithoutALineThereIsNoFight) {
    player->play("mode_home", {});
    loseTheLine(false);
    // Nothing was carried out, so there is no fight to return to, and OK leads back to the title.
    player->open("mode_battle", postFor("campaign", firstStage));
    ASSERT_TRUE(comesTo("ネットワークエラー"));
    mendTheLine();
    player->tap("OK");
    EXPECT_TRUE(player->untilView("mode_title"));
}

TEST_F(BattleRoad, AFightThatBeginsWhileTheServerStumblesCostsStaminaOnce) {
    player->play("mode_home", {.set = Value::parse(R"({"notes":{"stages":{"21":3}}})")});
    constexpr double price = 3;
    double before = game.STAMINA;
    // The server has already taken the price when it answers 504. The client asks again, and that
    // second request must not cost another 3.
    player->server().fail({.answer = {.status = 504}, .only = "proc_campaign.php", .carriedOut = true});
    player->open("mode_battle", postFor("campaign", firstStage));
    player->frames(200);
    EXPECT_FALSE(player->sees("ネットワークエラー"));
    // The server's own number is asked for, because the one on the device might hide a double
    // payment.
    Value status = player->askElsewhere("playerdata_proc.php", command("mainStatus"));
    EXPECT_EQ(status["stamina"].num(0), before - price);
}

TEST_F(BattleRoad, ARewardWhoseAnswerWasLostComesOnce) {
    fight(firstStage, 21);
    // Read after the fight has begun and before its end, so the difference is the reward alone.
    double before = game.MONEY;
    loseTheLine(true);
    ASSERT_TRUE(comesTo("ネットワークエラー"));
    EXPECT_EQ(game.MONEY, before) << "nothing changes before the answer is there";
    mendTheLine();
    // A tap on the message sends the request again. The server has the reward booked already and
    // must give the same answer instead of a second reward.
    player->tapAt(160, 240);
    ASSERT_TRUE(comesTo("next"));
    double after = game.MONEY;
    EXPECT_GT(after, before);
    player->open("mode_home");
    EXPECT_EQ(disagreements(*player), std::vector<std::string>()) << "heroes and pieces have grown";
    // The new program has to fetch the purse from the server, so a sum that only the device
    // believed in would show.
    startAnew();
    player->comeHome();
    EXPECT_EQ(game.MONEY, after) << "the server knows the same purse";
}

TEST_F(BattleRoad, ARewardThatComesAfterANewLoginCountsOnce) {
    fight(firstStage, 21);
    // The server does its work as usual, but its answer is held back so long that the player has
    // returned to the title and logged in again.
    player->server().fail(
        {.answer = {.status = LocalServer::Fault::asUsual, .delay = 60000}, .only = "t@clear"});
    ASSERT_TRUE(comesTo("一度タイトルへ戻る"));
    player->tap("一度タイトルへ戻る");
    player->frames(60);
    player->comeHome();
    // A long wait at home, to let the late answer arrive in the new session, where its reward is
    // already part of what the login brought.
    player->frames(60 * 60);
    player->open("mode_kingdom");
    player->frames(60);
    EXPECT_EQ(disagreements(*player), std::vector<std::string>());
}

TEST_F(BattleRoad, ARevivalWhoseAnswerBrokeIsPaidOnce) {
    fight(nextStage, lostOnPurpose);
    double before = game.GEM;
    ASSERT_TRUE(comesTo("個で復活しますか"));
    player->frames(90);
    // The gems are taken on the server, but the client hears only a 500 and repeats its request
    // until the line is mended.
    player->server().fail(
        {.requests = 100, .answer = {.status = 500}, .only = "t@recoverGem", .carriedOut = true});
    player->tap("button_yes");
    ASSERT_TRUE(comesTo("ネットワークエラー"));
    player->frames(60);
    mendTheLine();
    player->tapAt(160, 240);
    player->frames(60);
    EXPECT_FALSE(player->sees("ネットワークエラー"));
    EXPECT_FALSE(player->sees("復活しますか")) << "the fight goes on";
    startAnew();
    player->comeHome();
    // A revival costs 30. Another 30 would be gone if the repeated request had been taken for a
    // new one. The fresh login makes this the server's number.
    EXPECT_EQ(game.GEM, before - 30);
}

TEST_F(BattleRoad, TheResultCanBeDraggedBackAfterBonusChests) {
    const std::string growth = "パーティLv", chests = "運ボーナス";
    // The height of the first text that begins with these words, or 0 when there is none. Greater
    // numbers are further down.
    auto heightOf = [&](const std::string& words) {
        for (const Seen& seen : player->seen())
            if (seen.text.starts_with(words)) return seen.y;
        return 0.0;
    };
    fight(firstStage, 21);
    // A made-up reward with a bonus chest, so that the result grows long enough to scroll.
    Value reply =
        Value::parse(R"({"result": "OK", "luckDropView": {"1": {"24010001": 1}}, "luckTotal": 200})");
    player->server().fail({.answer = {.status = 200, .body = reply.dump()}, .only = "t@clear"});
    ASSERT_TRUE(comesTo("next"));
    player->frames(120);
    EXPECT_LT(heightOf(chests), 300) << "the chests have come into sight";
    EXPECT_LT(heightOf(growth), 90);
    // The finger goes down by 230, from 150 to 380, which must bring the upper lines back into
    // sight.
    player->drag(160, 150, 160, 380, 300);
    player->frames(60);
    EXPECT_GT(heightOf(growth), 90);
}

TEST_F(BattleRoad, WhatWasWonIsThereAfterTheProgramWasKilled) {
    fight(firstStage, 21);
    double before = game.MONEY;
    // As above the reward is booked and the answer lost, but this time nobody taps to repeat. The
    // program ends with the question open, and the login must bring the money all the same.
    loseTheLine(true);
    ASSERT_TRUE(comesTo("ネットワークエラー"));
    startAnew();
    player->comeHome();
    EXPECT_GT(game.MONEY, before);
    player->open("mode_battle", postFor("campaign", firstStage));
    player->frames(120);
    EXPECT_TRUE(player->sees("HP")) << "the next fight begins as if nothing had been";
}

TEST_F(BattleRoad, TimeUpGivesWayToTheDefeat) {
    loseInASecond();
    // Both words must come, in this order, and the first must be gone once the second has stood
    // for a moment.
    ASSERT_TRUE(comesTo("TimesUP"));
    ASSERT_TRUE(comesTo("Lose"));
    player->frames(30);
    EXPECT_FALSE(player->sees("TimesUP"));
}

TEST_F(BattleRoad, TheDefeatTuneEndsWithItsScreen) {
    // Listens for 30 frames and calls it silence only if each sample is exactly 0.
    auto isSilent = [&] {
        recordSound(true);
        player->frames(30);
        return std::ranges::all_of(recordedSound(), [](float sample) { return sample == 0; });
    };
    // The only music on this device.
    std::filesystem::create_directories(folders().downloads / "bgm");
    std::filesystem::copy_file(outputFolder() / "downloads/bgm/battlelose.wav",
                               folders().downloads / "bgm/battlelose.wav");
    // Once the player leaves by the button, once the screen is changed under him. The tune has to
    // end either way.
    for (bool isSentAway : {false, true}) {
        loseInASecond();
        ASSERT_TRUE(comesTo("Lose"));
        player->frames(60);
        // The tune must be heard first, or the silence afterwards would prove nothing.
        EXPECT_FALSE(isSilent());
        isSentAway ? player->open("mode_home") : player->tap("next");
        ASSERT_TRUE(player->untilView("mode_home"));
        // Time for the tune to die away before the listening begins.
        player->frames(90);
        EXPECT_TRUE(isSilent()) << (isSentAway ? "sent away" : "left");
    }
    recordSound(false);
}

TEST_F(BattleRoad, AFightThatMustBeLostLeadsOn) {
    fight(lostOnPurpose, 243);
    // The word skip belongs to a story scene, which must follow here in place of the word Lose.
    ASSERT_TRUE(comesTo("skip")) << "no defeat, but the story";
    player->frames(60);
    player->tap("skip");
    EXPECT_TRUE(player->untilView("mode_home", longFight));
    // Stage 244 was lost, yet it has to count as done, or the server would not let him into 251.
    player->open("mode_battle", postFor("campaign", nextStage));
    player->frames(120);
    EXPECT_TRUE(player->sees("HP")) << "the next stage is open";
}

TEST_F(BattleRoad, AnArenaFightIsShownAgainAsItWas) {
    // Counts how often until asks its question before the result is there, then leaves for home,
    // so that the next fight starts from the same place.
    auto framesUntilItsEnd = [&](const std::string& mode, const Value& more) {
        Value post = postFor(mode, 900001);
        for (const auto& [name, value] : more.members())
            post.set(name, value);
        player->open("mode_battle", post);
        int frames = 0;
        player->until([&] { return frames++, player->sees("next"); }, longFight);
        player->tap("next");
        player->untilView("mode_home");
        return frames;
    };
    player->play("mode_home", {});
    int first = framesUntilItsEnd("arena", {});
    // The server's folder was empty, so the fight just fought is the one with the number 1.
    int again = framesUntilItsEnd("arena_replay", Value::object({{"replayID", 1}}));
    // Had both runs only reached the limit, their counts would agree without any fight having
    // ended.
    EXPECT_LT(first, longFight);
    EXPECT_NEAR(first, again, 5) << "but for the requests around it";
}

TEST_F(BattleRoad, NobodyWatchesHalfAFight) {
    // The refused fighter below is reported, which would otherwise count against the test.
    mayReport("can't fight");
    const std::string one =
        R"({"no":20001,"STR":1,"AGI":1,"INT":1,"maxhp":9,"hpRecover":0,"def":0,"startCycle":[0],"loopCycle":[0]})";
    std::string crowd = one;
    for (int i = 0; i < 30; i++)
        crowd += "," + one;
    player->play("mode_home", {});
    // No enemy at all, one good enemy beside one that can't be read, and 31 of them. A single bad
    // fighter must stop the whole fight, not just be left out.
    for (const std::string& enemies : {std::string(), one + R"(,{"no":"../1"})", crowd}) {
        std::string fighters = R"({"player":[)" + one + R"(],"enemy":[)" + enemies + "]}";
        // The fighters travel as a text within the answer, so the answer itself is in order and
        // only its content is refused.
        Value reply = Value::object({{"result", "OK"}, {"timeLimit", 90}, {"replayData", fighters}});
        player->server().fail({.answer = {.status = 200, .body = reply.dump()}, .only = "arena_replay.php"});
        player->open("mode_battle", postFor("arena_replay", 1));
        ASSERT_TRUE(comesTo("ネットワークエラー")) << enemies.substr(0, 300);
        player->frames(30);
        player->tap("ネットワークエラー");
        EXPECT_TRUE(player->untilView("mode_home"));
    }
}
