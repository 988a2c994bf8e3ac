// The tabs of the hero screen with the player's equipment and items.
#include "server/loaders.h"
#include "shell/game_state.h"
#include "tests/played.h"

namespace {

constexpr int axe = 90006, armor = 1010004, hammer = 26010001, honeycomb = 24010001;

// Each test logs in with chosen possessions, straight into a tab of the hero screen, and then
// checks two sides: what is seen there and what loadEquipsData, loadItemsData or the game state
// hold. A piece is found on the screen by its number as text, so these constants serve for tapping
// as well.
class Possessions : public PlayedTest {
protected:
    void open(const char* tab, Harness::Player with) {
        ASSERT_TRUE(player.play("mode_hero", with, Value::list({tab})));
        player.frames(60);
    }
};

}  // namespace

TEST_F(Possessions, StandInTheirCategories) {
    open("equip", {.items = {{axe, 1}, {armor, 1}}});
    struct Case {
        const char* tab;
        bool axe, armor;
    };
    // The amulet tab is the case with neither piece, the only one in which the text for an empty
    // list may appear.
    for (auto [tab, hasAxe, hasArmor] : {Case{"weapon", true, false},
                                         {"armor", false, true},
                                         {"amulet", false, false},
                                         {"all", true, true}}) {
        tap(tab);
        EXPECT_EQ(player.sees("90006"), hasAxe) << tab;
        EXPECT_EQ(player.sees("1010004"), hasArmor) << tab;
        EXPECT_EQ(player.sees("持っていません"), !hasAxe && !hasArmor) << tab;
    }
    tap("weapon");
    tap("道具");
    tap("装備");
    EXPECT_TRUE(player.sees("weapon_on")) << "the category is kept";
}

TEST_F(Possessions, AreSoldAfterAQuestion) {
    open("equip", {.items = {{axe, 1}}});
    // Counted beforehand because the player also has pieces that weren't handed to open.
    std::size_t pieces = loadEquipsData().size();
    double money = game.MONEY;
    tap("90006");
    tap("売却");
    tap("batu");
    EXPECT_EQ(loadEquipsData().size(), pieces) << "thought better of it";
    tap("売却");
    tap("決定");
    EXPECT_TRUE(player.sees("売却完了！"));
    tap("OK");
    EXPECT_EQ(loadEquipsData().size(), pieces - 1);
    EXPECT_GT(game.MONEY, money);
    EXPECT_FALSE(player.sees("90006"));
    EXPECT_FALSE(player.sees("売却"));
}

TEST_F(Possessions, WhatAHeroWearsIsNotSold) {
    // With no items given, the first row is a piece that a hero has worn from the start.
    open("equip", {});
    std::size_t pieces = loadEquipsData().size();
    tap(std::to_string(loadEquipsData()[0].no));
    tap("売却");
    EXPECT_TRUE(player.sees("装備中の物は売却できません"));
    EXPECT_EQ(loadEquipsData().size(), pieces);
}

TEST_F(Possessions, AreLeafedThroughInARing) {
    open("item", {.items = {{hammer, 2}, {honeycomb, 1}}});
    auto items = loadItemsData();
    tap(std::to_string(hammer));
    // As many steps as there are kinds lead back to the start: with two, hammer, honeycomb,
    // hammer. Fewer would end on another item.
    for (std::size_t i = 0; i < items.size(); i++) {
        player.tapAt(304, 210);
        player.frames(20);
    }
    EXPECT_TRUE(player.sees("所持数 ×" + std::to_string(loadItemData(hammer)->qty)));
}

TEST_F(Possessions, RoomForMoreCostsGems) {
    // The gems to pay with.
    open("equip", {.set = Value::object({{"gemfree", 500}})});
    int room = game.EQUIPMAX;
    tap("plus");
    tap("button_yes");
    EXPECT_GT(game.EQUIPMAX, room);
    EXPECT_TRUE(player.sees("/" + std::to_string(game.EQUIPMAX)));
}

TEST_F(Possessions, ComeInTheOrderThatThePlayerWants) {
    open("equip", {.items = {{axe, 1}, {armor, 1}}});
    auto isAxeFirst = [&] {
        std::optional<Seen> first, second;
        for (const Seen& each : player.seen()) {
            if (each.text == std::to_string(axe)) first = each;
            if (each.text == std::to_string(armor)) second = each;
        }
        // Reading order, row before column: at equal height the smaller x comes first. If either
        // piece is out of sight the answer is false.
        return first && second && std::pair(first->y, first->x) < std::pair(second->y, second->x);
    };
    EXPECT_FALSE(isAxeFirst()) << "the newest comes first";
    for (auto [order, expected] : {std::pair{"降順", true}, {"昇順", false}}) {
        tap("sort");
        // Only the first round chooses the attribute; the second turns the direction and relies on
        // the choice having been kept.
        if (expected) tap("物理攻撃");
        tap(order);
        tap("OK");
        EXPECT_EQ(isAxeFirst(), expected) << order;
    }
    player.open("mode_home");
    player.open("mode_hero", Value::list({"equip"}));
    player.frames(60);
    EXPECT_TRUE(player.sees("物理攻撃 0")) << "the device keeps the order";
}

TEST_F(Possessions, SeveralAreSoldAtOnceButNoMoreThanTen) {
    // Eleven entries of quantity 1, one more than a single sale takes.
    open("equip", {.items = std::vector(11, std::pair(armor, 1))});
    std::size_t pieces = loadEquipsData().size();
    tap("bulksale");
    for (int i = 0; i < 11; i++) {
        // Four to a row: the eleventh, i = 10, lies at 200, 292. That tap is the one refused, and
        // the ten before it stay selected.
        player.tapAt(40 + 80 * (i % 4), 140 + 76 * (i / 4));
        player.frames(20);
    }
    EXPECT_TRUE(player.sees("1度に売却できるのは10個までです"));
    EXPECT_TRUE(player.sees("選択数：10"));
    tap("売却する");
    tap("決定");
    tap("OK");
    EXPECT_EQ(loadEquipsData().size(), pieces - 10);
}
