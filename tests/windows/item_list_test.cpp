// The list that its opener fills: who hears a tap, and what a stack tells of itself.
#include "windows/things/item_list.h"

#include "engine/device.h"
#include "localserver/server.h"
#include "server/loaders.h"
#include "shell/game_master.h"
#include "tests/played.h"

namespace {

// Numbers of two things, also used as the words by which the tests tap them.
constexpr int hammer = 26010001, leaf = 24010001;

class ItemLists : public PlayedTest {
protected:
    ItemLists() {
        player.play("mode_hero", {});
        player.frames(60);
    }

    // Needs the hero screen that the constructor has opened, since the result of findView is used
    // without a check. The list's own callback notes the number of each thing it hears of in
    // picked, and the frames let the list finish opening.
    Ref<ItemListWindow> open(std::vector<ItemListRow> rows, ItemListStyle style) {
        View& screen = *findView("mode_hero");
        auto list = makeItemListWindow(
            screen, Group::make(screen.gm.window_ui), std::move(rows),
            [this](const Owned& thing) { picked.push_back(thing.no); }, std::move(style));
        player.frames(60);
        return list;
    }

    std::vector<int> picked;
};

}  // namespace

TEST_F(ItemLists, ATapGoesToTheRowOrToTheList) {
    for (bool window : {false, true}) {
        int pushed = 0;
        // The fixture lasts through both rounds, so the picks of the first would otherwise count
        // in the second.
        picked.clear();
        auto list = open({{.thing = {.id = 1, .no = hammer, .qty = 12}},
                          {.thing = {.id = 2, .no = leaf, .qty = 3}, .pushFunc = [&] { pushed++; }},
                          {.type = "testAdd"}},
                         {.multiSelect = true, .window = window});
        // The hammer has no function of its own, so its tap goes to the list's callback. The leaf
        // has one, which takes the tap alone: picked holds just the hammer.
        tap(std::to_string(hammer));
        tap(std::to_string(leaf));
        EXPECT_EQ(picked, std::vector{hammer});
        EXPECT_EQ(pushed, 1);
        EXPECT_TRUE(player.sees("0/12"));
        // Changes the chosen amount of one stack only: the hammer goes from 0/12 to 5/12 while the
        // leaf stays at 0/3.
        list->setText(hammer, 5);
        EXPECT_TRUE(player.sees("5/12"));
        EXPECT_TRUE(player.sees("0/3"));
        EXPECT_FALSE(player.sees("(＋)")) << "players get no weapons";
        list->closeWindowFunc();
        player.frames(60);
        EXPECT_FALSE(player.sees("5/12"));
    }
    open({}, {});
    EXPECT_TRUE(player.sees("持っていません"));
}

TEST_F(ItemLists, DevelopersTakeAWeapon) {
    // The device setting is global. It makes the "testAdd" row visible here and is put back at the
    // end, or later tests would run as a simulator too.
    setDevice({.simulator = true});
    player.server().order(Value::parse(R"({"order":"tests"})"));
    std::size_t before = loadEquipsData().size();
    open({{.type = "testAdd"}}, {});
    tap("(＋)");
    EXPECT_TRUE(player.sees("武器を入手しました"));
    EXPECT_EQ(loadEquipsData().size(), before + 1);
    // The row names no thing, so the list's callback hears the number 0.
    EXPECT_EQ(picked, std::vector{0});
    EXPECT_FALSE(player.sees("(＋)")) << "the list has closed";
    setDevice({});
}
