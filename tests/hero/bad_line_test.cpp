// Whatever the line does while a player looks after his equipment: in the end his device shows what the
// server has.
#include "localserver/server.h"
#include "server/loaders.h"
#include "tests/agreement.h"
#include "tests/harness.h"

#include <gtest/gtest.h>
#include <random>

namespace {

constexpr int sword = 10002, armor = 1010002, hammer = 26010002;

// One number for the state of the device's equipment: when it differs after a turn, a deed has had
// an effect.
int powerOfAll() {
    int power = 0;
    for (const Equip& piece : loadEquipsData())
        power += piece.power;
    return power;
}

// The parameter seeds the generator that picks deeds and losses, so a failing seed plays the same
// choices again.
class BadLine : public testing::TestWithParam<unsigned> {
protected:
    void SetUp() override {
        Harness::Player owner = {.heroes = {10003},
                                 .items = {{sword, 2}, {armor, 2}, {hammer, 50}, {10010001, 60}},
                                 .set = Value::object({{"money", 900000}, {"lv", 20}, {"equipMax", 100}})};
        for (int no = 24010001; no <= 24010012; no++)
            owner.items.emplace_back(no, 30);
        ASSERT_TRUE(player.play("mode_hero", owner, Value::list({"equip"})));
        player.frames(60);
    }
    // The next posts are lost, or only their answers; many at once outlast every repeat.
    void cutLine() {
        constexpr std::array losses = {0, 1, 4, 75};
        player.server().order(Value::object({{"order", "fail"},
                                             {"requests", losses[random() % losses.size()]},
                                             {"status", 0},
                                             {"carriedOut", random() % 2 == 0}}));
    }
    // Zero requests to fail ends whatever an earlier cutLine left over.
    void healLine() { player.server().order(Value::object({{"order", "fail"}, {"requests", 0}})); }
    void tap(const std::string& text) {
        player.tap(text);
        player.frames(50);
    }
    void backToList() {
        healLine();
        // Gives requests that are still being repeated time to get through on the healed line
        // before the list is opened anew.
        player.frames(400);
        player.open("mode_hero", Value::list({"equip"}));
        player.frames(60);
    }

    Harness player;
    std::mt19937 random{GetParam()};
};

}  // namespace

TEST_P(BadLine, DeviceAndServerAgreeInTheEnd) {
    using Taps = std::vector<std::string>;
    const std::vector<Taps> deeds = {{"10002", "LvUP", "26010002", "26010002", "LvUP", "OK"},
                                     {"10002", "一括セット", "button_yes"},
                                     {"10002", "鍛錬", "button_yes"},
                                     {"10002", "昇華", "昇華", "昇華"},
                                     {"10002", "bt_skilllv", "技強化", "習得"},
                                     {"1010002", "売却", "決定", "OK"},
                                     {"仲間", "総合力：", "omakase", "button_yes", "button_yes"}};
    int power = powerOfAll(), changes = 0;
    for (int turn = 0; turn < 12; turn++) {
        const Taps& taps = deeds[random() % deeds.size()];
        for (std::size_t i = 0; i < taps.size(); i++) {
            // Only the last two taps of a deed meet a bad line: in one of six taps these are the
            // fifth and sixth. The taps before them merely lead there and have to work.
            if (i + 2 >= taps.size()) cutLine();
            tap(taps[i]);
        }
        if (random() % 2) tap(taps.back());  // once more, as one does when nothing happens
        backToList();
        // Stores the new sum in power and keeps the old one in before, so each turn is compared
        // with the one just before it.
        int before = std::exchange(power, powerOfAll());
        changes += power != before;
    }
    // If nothing had ever changed, device and server would agree without having been tested.
    EXPECT_GT(changes, 0) << "deeds came through";
    EXPECT_EQ(disagreements(player), std::vector<std::string>());
}

// The end of the range is left out, so the seeds are 1 to 4.
INSTANTIATE_TEST_SUITE_P(Seeds, BadLine, testing::Range(1u, 5u));
