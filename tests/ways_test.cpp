// The ways between the screens, as a player takes them: none ends at a screen that isn't there, and none
// shows a picture that nobody has drawn.
#include "engine/strings.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

struct Way {
    const char *from, *post;
    const char* taps;  // words or pictures that are pressed one after another, with ">" between
    const char* to;
};

// For the message of a test that fails.
void PrintTo(const Way& way, std::ostream* out) { *out << way.from << " > " << way.taps << " > " << way.to; }

class Ways : public testing::TestWithParam<Way> {};

std::string nameOf(const testing::TestParamInfo<Way>& info) {
    std::string name = std::to_string(info.index) + "_" + info.param.from + "_" + info.param.to;
    replaceAll(name, "mode_", "");
    return name;
}

constexpr Way ways[] = {
    {"mode_home", "{}", "camp", "mode_adventure"},
    {"mode_home", "{}", "multi", "mode_adventure"},
    {"mode_home", "{}", "party", "mode_hero"},
    {"mode_home", "{}", "gacha", "mode_gacha"},
    {"mode_home", "{}", "kingdom", "mode_kingdom"},
    {"mode_hero", "{}", "back", "mode_home"},
    {"mode_gacha", "{}", "back", "mode_home"},
    {"mode_kingdom", "{}", "黄金商会", "mode_shop"},
    {"mode_kingdom", "{}", "フレンド", "mode_friend"},
    {"mode_kingdom", "{}", "討伐依頼", "mode_crusade"},
    {"mode_kingdom", "{}", "back", "mode_home"},
    {"mode_shop", "{}", "back", "mode_kingdom"},
    {"mode_friend", "{}", "back", "mode_kingdom"},
    {"mode_crusade", "{}", "back", "mode_kingdom"},
    {"mode_crusade", "{}", "交換所", "mode_shop"},
    {"mode_adventure", "{}", "main", "mode_map"},
    {"mode_map", "{}", "back", "mode_adventure"},
    {"mode_set_party", R"(["campaign", 21])", "back", "mode_map"},
    {"mode_set_party", R"(["ordeal", "ordeal,1,1,1"])", "back", "mode_adventure"},
    {"mode_set_party", R"(["campaign", 21])", "なしで出撃>startA", "mode_battle"},
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(All, Ways, testing::ValuesIn(ways), nameOf);

TEST_P(Ways, LeadSomewhere) {
    const Way& way = GetParam();
    Harness player;
    ASSERT_TRUE(player.play(
        way.from,
        {.flags = "[kingdom1st][shop1st][crusade1st][multi1st]", .set = Value::object({{"lv", 20}})},
        Value::parse(way.post)));
    player.frames(90);
    for (const std::string& word : split(way.taps, ">")) {
        EXPECT_TRUE(player.tap(word)) << word;
        player.frames(60);
    }
    EXPECT_TRUE(player.untilView(way.to, 600)) << player.view();
    player.frames(120);
}
