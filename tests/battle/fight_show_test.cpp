// What a player sees and touches around a fight.
#include "battle/view/status_looks.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

struct Watched : testing::Test {
    // One who needs no help against one or two who are no match for him.
    void begin(const std::string& more) {
        player.play("mode_fight", {},
                    Value::parse(R"({"heroes": [{"no": 10001, "lv": 60, "weapon": 20401}], )" + more + "}"));
    }
    std::string chests() const {
        for (const Seen& seen : player.seen())
            if (!seen.isPicture && seen.y == 20 && seen.x > 130 && seen.x < 166) return seen.text;
        return {};
    }

    Harness player;
};

}  // namespace

TEST_F(Watched, TheStageTellsItsRuleOnce) {
    const std::string rule = "風属性の攻撃弱化";
    begin(R"("rules": 7, "waves": [[{"no": 20001, "lv": 1}], [{"no": 20001, "lv": 1}]])");
    EXPECT_TRUE(player.untilText(rule, 200));
    EXPECT_TRUE(player.until([&] { return !player.sees(rule); }, 300));
    player.tapAt(240, 55);
    ASSERT_TRUE(player.untilText("WAVE 2/2"));
    EXPECT_FALSE(player.untilText(rule, 300));
}

TEST_F(Watched, ThePauseButtonAlsoEndsThePause) {
    begin(R"("waves": [[{"no": 20028, "lv": 60}]])");
    player.frames(100);
    player.tapAt(30, 55);
    ASSERT_TRUE(player.untilText("button_start", 30));
    player.frames(30);
    player.tapAt(30, 55);
    EXPECT_TRUE(player.until([&] { return !player.sees("button_start"); }, 30));
}

TEST_F(Watched, EveryChestReachesTheCounter) {
    begin(R"("waves": [[{"no": 20001, "lv": 1, "drop": [26010001, 26010001, 26010001, 26010001, 26010001]}],
                       [{"no": 20001, "lv": 1, "drop": [26010002, 26010002]}]])");
    player.tapAt(240, 55);
    ASSERT_TRUE(player.untilText("WAVE 2/2"));
    EXPECT_EQ(chests(), "5") << "also those who were still on their way";
    EXPECT_TRUE(player.until([&] { return chests() == "7"; })) << "nobody has to pick up the last ones";
}

TEST(StatusLooks, StandWhereTheyAreSeen) {
    struct Case {
        StatusEntry entry;
        double x, y;
    };
    const Case cases[] = {
        {{.key = "atkplus", .stat = Stat::atk}, 0, -115.2},
        {{.key = "hpAbsorptionplus", .stat = Stat::hpAbsorption}, 0, -115.2},
        {{.key = "magicAbsorption"}, -40, -48},
        {{.key = "stop", .type = "stun"}, 0, -96},
    };
    for (Case each : cases) {
        each.entry.sprite = each.entry.key;
        StatusLook look = lookOf(each.entry, -1);
        EXPECT_EQ(std::pair(look.x, look.y), std::pair(each.x, each.y)) << each.entry.key;
    }
}
