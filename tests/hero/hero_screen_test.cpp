// The heroes' screen and the page of each hero, as a player uses them.
#include "localserver/server.h"
#include "server/loaders.h"
#include "server/player_story.h"
#include "shell/game_state.h"
#include "tests/agreement.h"
#include "tests/played.h"

namespace {

class Heroes : public PlayedTest {
protected:
    // The heroes' names, from the top.
    std::vector<std::string> shown() const {
        std::vector<std::string> names;
        auto seen = player.seen();
        // The harness lists things in drawing order, which says nothing about their place on the
        // screen.
        std::ranges::sort(seen, {}, &Seen::y);
        for (const Seen& each : seen)
            for (const auto& [no, row] : game.HEROMASTER)
                if (no < 20000 && !each.isPicture && each.text == row["name"].text(""))
                    names.push_back(each.text);
        return names;
    }
    // What the device's own data gives for an order, as the measure for what the list shows.
    static std::vector<std::string> namesInOrder(const std::string& order) {
        std::vector<std::string> names;
        for (const Hero& hero : loadHerosData(order))
            names.push_back(game.HEROMASTER[hero.no]["name"].text(""));
        return names;
    }
};

}  // namespace

TEST_F(Heroes, AreSortedByPowerAndByNumberAndAroundAgain) {
    player.play("mode_hero", {.heroes = {10003, 10002}});
    player.frames(60);
    // The two heroes given here and the one a player begins with. With fewer names, different
    // orders could hardly be told apart.
    ASSERT_GE(shown().size(), 3u);
    // The list opens by power, and each tap goes one order further. The fifth entry repeats the
    // first, which proves that the fourth tap leads around.
    for (const char* order : {"power DESC", "power ASC", "no ASC", "no DESC", "power DESC"}) {
        EXPECT_EQ(shown(), namesInOrder(order)) << order;
        tap("sort");
    }
}

TEST_F(Heroes, CardsTurnTogetherThroughFourPanels) {
    player.play("mode_hero", {.heroes = {10002}});
    player.frames(60);
    for (const char* words : {"総合力：", "使用可能装備", "装備中", "基礎ステータス", "総合力："}) {
        auto seen = player.seen();
        // As many matching texts as there are heroes means that each card shows this panel; a card
        // left behind would make the count too small.
        EXPECT_EQ(std::ranges::count_if(seen, [&](const Seen& each) { return each.text.starts_with(words); }),
                  std::ptrdiff_t(loadHerosData().size()))
            << words;
        tap("change");
    }
}

TEST_F(Heroes, APageTellsWhatAHeroWearsAndLeadsBack) {
    player.play("mode_home", {.heroes = {10002}});
    player.frames(60);
    player.tap("party");
    ASSERT_TRUE(player.untilView("mode_hero"));
    player.frames(60);
    tap("ネリス");
    EXPECT_TRUE(player.sees("最大HP"));
    EXPECT_TRUE(player.sees("装備なし")) << "an empty slot";
    // The page opens on the panel with 最大HP, so the fourth switch has to bring that one back.
    for (const char* heading : {"装備ボーナス", "基礎ステータス", "使用可能装備", "最大HP"}) {
        tap("表示切替");
        EXPECT_TRUE(player.sees(heading));
    }
    tap("ico_info");
    player.frames(60);
    EXPECT_TRUE(player.sees("キャラクター紹介"));
    tap("batu");
    EXPECT_FALSE(player.sees("キャラクター紹介"));
    // The first step back closes the hero's page and leaves the list; only the second leaves the
    // screen.
    tap("back");
    EXPECT_FALSE(player.sees("最大HP"));
    EXPECT_TRUE(player.sees("sort"));
    tap("back");
    EXPECT_TRUE(player.untilView("mode_home"));
}

TEST_F(Heroes, TheStrongestEquipmentIsPutOnAtAWord) {
    constexpr int strongSword = 20401, armor = 1010002;
    player.play("mode_hero", {.items = {{strongSword, 1}, {armor, 1}}});
    player.frames(60);
    // Taken before anything is put on, since both the question and the comparison below need the
    // old value.
    int before = loadHerosData(10001).power;
    tap("総合力：");
    tap("omakase");
    EXPECT_TRUE(player.sees("現在の総合力：" + std::to_string(before)));
    // This first yes carries out the change and shows its result; the second one, below, closes
    // that result.
    tap("button_yes");
    Hero hero = loadHerosData(10001);
    EXPECT_EQ(hero.at(EquipSlot::weapon).no, strongSword);
    EXPECT_EQ(hero.at(EquipSlot::armor).no, armor);
    EXPECT_GT(hero.power, before);
    EXPECT_TRUE(player.sees("総合力変更後：" + std::to_string(hero.power)));
    tap("button_yes");
    EXPECT_TRUE(player.sees("総合力 " + std::to_string(hero.power))) << "the page shows the new values";
    // The strongest pieces are worn by now, so asking again must find nothing to change.
    tap("omakase");
    tap("button_yes");
    EXPECT_TRUE(player.sees("装備の変更はありませんでした。"));
}

TEST_F(Heroes, WhatAnAnswerBringsAfterThePlayerWasCalledAwayIsThereOnTheNextScreen) {
    player.play("mode_hero", {.items = {{20401, 1}}});
    player.frames(60);
    tap("総合力：");
    tap("omakase");
    // Only this one request is held back; the others are answered as usual, so the player can
    // change screens meanwhile.
    player.server().fail(
        {.answer = {.status = LocalServer::Fault::asUsual, .delay = 5000}, .only = "t@recommendEq"});
    tap("button_yes");
    player.open("mode_home");
    // 400 frames are about 6700 ms, longer than the delay of 5000, so the answer arrives while
    // another screen is open than the one that asked.
    player.frames(400);
    player.open("mode_kingdom");
    player.frames(60);
    EXPECT_EQ(disagreements(player), std::vector<std::string>());
}

TEST_F(Heroes, TryAPieceOnBeforeTheyWearIt) {
    constexpr int armor = 1010002;
    player.play("mode_hero", {.items = {{armor, 1}}});
    player.frames(60);
    tap("総合力：");
    player.tapAt(191, 263);  // the armour's button
    player.frames(30);
    ASSERT_TRUE(player.sees("thum_remove"));
    tap("装備する");
    EXPECT_TRUE(player.sees("thum_remove")) << "nothing is chosen yet";
    // Held for 54 frames, the piece opens its description instead of being chosen, which is why it
    // still has to be tapped afterwards.
    player.hold(116, 230, 900);
    player.frames(20);
    EXPECT_TRUE(player.sees("売却")) << "held, a piece tells what it is";
    tap("batu");
    tap("1010002");
    int defence = int(loadEquipsData()[1].stat("def"));
    // Nothing is worn in this slot yet, so the difference is the whole defence of the piece.
    // Taking it off later shows the same number with a minus.
    EXPECT_TRUE(player.sees("+" + std::to_string(defence)));
    tap("1010002");
    EXPECT_FALSE(player.sees("+" + std::to_string(defence))) << "taken back";
    tap("1010002");
    tap("装備する");
    EXPECT_EQ(loadHerosData(10001).at(EquipSlot::armor).no, armor);
    EXPECT_FALSE(player.sees("thum_remove")) << "back on the page";
    player.tapAt(191, 263);
    player.frames(30);
    tap("thum_remove");
    EXPECT_TRUE(player.sees("-" + std::to_string(defence)));
    tap("装備する");
    // An id of 0 stands for an empty slot.
    EXPECT_EQ(loadHerosData(10001).at(EquipSlot::armor).id, 0);
}

// In the lesson the list stays when the weapon is on, so its page must tell what that has brought.
TEST_F(Heroes, GrowStrongerBeforeOnesEyesInTheLesson) {
    constexpr int sword = 20002;
    // Story step and flag together put the player into the lesson, where the list behaves
    // differently from the test above.
    player.play("mode_hero", {.items = {{sword, 1}}, .story = StoryStep::weapon, .flags = "[gacha1st]"});
    player.frames(60);
    int before = loadHerosData(10001).power;
    tap("総合力：");
    player.tapAt(37, 263);  // the weapon's button
    player.frames(30);
    tap("20002");
    tap("装備する");
    player.frames(60);
    // Read again from the device's data, so the page is compared with the new value and not merely
    // with any change.
    int power = loadHerosData(10001).power;
    EXPECT_GT(power, before);
    EXPECT_TRUE(player.sees("総合力 " + std::to_string(power)));
    EXPECT_TRUE(player.sees("装備中")) << "the list is still there";
}

TEST_F(Heroes, AHeroWhomTheServerDoesNotKnowLeavesTheListAsItWas) {
    player.play("mode_hero", {.heroes = {10002}});
    player.frames(60);
    // The line itself works here: status 200 brings a reply whose text reports an error. One
    // request is affected, and only that for the hero's page.
    player.server().order(Value::object({{"order", "fail"},
                                         {"requests", 1},
                                         {"status", 200},
                                         {"only", "heropage"},
                                         {"text", R"({"result":"error","info":"none"})"}}));
    tap("ネリス");
    EXPECT_FALSE(player.sees("最大HP"));
    EXPECT_TRUE(player.sees("sort"));
}

TEST_F(Heroes, WhoComesBackToAWeaponWhoseAnswerWasLostWearsIt) {
    constexpr int blade = 10002, strongSword = 20401;
    player.play("mode_hero", {.items = {{blade, 1}, {strongSword, 1}}});
    player.frames(60);
    tap("総合力：");
    auto putOn = [&](int weapon) {
        // After a lost answer the list may still be open. The slot's button is tapped only when it
        // isn't, since at that place the list would take the tap.
        if (!player.sees("装備する")) player.tapAt(33, 263);
        player.frames(60);
        tap(std::to_string(weapon));
        tap("装備する");
        player.frames(300);
    };
    // The server puts the blade on, but the device never hears of it. A hundred failures outlast
    // the repeats within the 300 frames of putOn.
    player.server().fail({.requests = 100, .only = "t@equipeq", .carriedOut = true});
    putOn(blade);
    player.server().fail({.requests = 0});
    putOn(strongSword);
    // The device has to send this wish although the blade was asked for before; the earlier
    // request must not stand in for the new one.
    putOn(blade);
    EXPECT_EQ(loadHerosData(10001).at(EquipSlot::weapon).no, blade);
    EXPECT_EQ(disagreements(player), std::vector<std::string>());
}

TEST_F(Heroes, AHelmetWhoseAnswerWasLostIsSeenAtTheNextTapAndAtHome) {
    constexpr int helmet = 2010002;
    player.play("mode_hero", {.items = {{helmet, 1}}});
    player.frames(60);
    tap("総合力：");
    // The helmet is on at the server while the device still shows the slot without it.
    player.server().fail({.requests = 100, .only = "t@equipeq", .carriedOut = true});
    player.tapAt(34, 354);
    player.frames(60);
    tap(std::to_string(helmet));
    tap("装備する");
    player.frames(300);
    player.server().fail({.requests = 0});
    // With the line healed, the same wish now meets a server that has already fulfilled it, and
    // that reply has to bring the device up to date.
    tap("装備する");
    EXPECT_TRUE(player.sees("すでに装備しています"));
    player.frames(60);
    EXPECT_FALSE(player.sees("装備する")) << "his page tells the rest";
    EXPECT_EQ(loadHerosData(10001).at(EquipSlot::helmet).no, helmet);
    player.open("mode_home");
    player.frames(60);
    // The avatar joins the hero's number and the helmet's, so the home too has learned of the
    // piece.
    EXPECT_EQ(game.AVATAR, "10001-2010002");
}

TEST_F(Heroes, StaminaWhoseAnswerWasLostIsPaidOnceWhateverAHeroPutsOnMeanwhile) {
    constexpr int blade = 10002;
    player.play("mode_hero", {.items = {{blade, 1}}});
    player.frames(60);
    double before = game.GEM;
    // The steps are the same both times, so the second call looks to the game like a player who
    // simply tries again.
    auto buy = [&] {
        player.tapAt(262, 18);
        player.frames(60);
        EXPECT_TRUE(player.tap("OK"));
        player.frames(300);
    };
    // The server takes the payment, but its answer is lost, so the device can't know that it has
    // paid.
    player.server().fail({.requests = 100, .only = "p@buy", .carriedOut = true});
    buy();
    player.server().fail({.requests = 0});
    tap("キャンセル");
    tap("総合力：");
    player.tapAt(33, 263);
    player.frames(60);
    tap(std::to_string(blade));
    // Puts another successful request between the two attempts, which must not make the game
    // forget the unanswered purchase.
    tap("装備する");
    player.frames(300);
    ASSERT_EQ(loadHerosData(10001).at(EquipSlot::weapon).no, blade);
    buy();
    // Two attempts cost the price of one: 50 and not 100.
    EXPECT_EQ(before - game.GEM, 50);
}
