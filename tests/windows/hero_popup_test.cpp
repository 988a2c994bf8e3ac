// The popup about anybody's hero.
#include "windows/hero_popup.h"

#include "server/local_store.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

// The number wins over the face: "no" 10003 beats avatar 10001. Without it the hero is the part of
// the avatar before the dash, so "10003-2010001" gives 10003. A plain number works too, and a
// record with neither gives 0.
TEST(HeroPopups, KnowTheHeroByNumberOrFace) {
    // Only the first entry spells out std::pair; the type of the list is deduced from it, and the
    // bare braces after it follow.
    for (auto [record, hero] : {std::pair{R"({"no":10003,"avatar":"10001"})", 10003},
                                {R"({"avatar":"10003-2010001"})", 10003},
                                {R"({"avatar":10003})", 10003},
                                {"{}", 0}})
        EXPECT_EQ(heroOf(Value::parse(record)), hero) << record;
}

TEST(HeroPopups, ShowOneHeroAtATimeAndCloseOnATapBesideThem) {
    Harness player;
    player.play("mode_home", {.heroes = {10002}});
    HeroPopup popup(*gameMaster().nowView());
    int shown = 0;
    for (int no : {10001, 10002}) {
        // The second hero is opened while the first popup is still up. Both calls reach the
        // callback, yet only one "status_base" may remain.
        popup.open(game.AID, localRow("heroes", {{"no = ?", {no}}}), [&](const Ref<Group>&) { shown++; });
        player.frames(60);
    }
    EXPECT_EQ(shown, 2);
    auto seen = player.seen();
    EXPECT_EQ(std::ranges::count(seen, "status_base", &Seen::text), 1);
    EXPECT_TRUE(player.sees("ネリス"));
    EXPECT_FALSE(player.sees("パーティLv")) << "the player's own hero";
    // A tap at height 300 falls on the popup and leaves it open; one at 425 falls beside it and
    // closes it.
    player.tapAt(160, 300);
    player.frames(30);
    EXPECT_TRUE(player.sees("status_base"));
    player.tapAt(160, 425);
    player.frames(30);
    EXPECT_FALSE(player.sees("status_base"));
}

TEST(HeroPopups, TellWhoseHeroItIs) {
    // Has to differ from game.AID: for the player's own id the popup leaves out the party level
    // that is expected below.
    constexpr int neighbour = 900001;
    Harness player;
    ASSERT_TRUE(player.play("mode_home", {}));
    player.frames(60);
    HeroPopup popup(*gameMaster().nowView());
    popup.open(neighbour,
               Value::parse(R"({"avatar":"10001","name":"ミルカ","lv":12,"power":"----","follow":2})"));
    player.frames(60);
    // The power is shown as it came, even when it is no number, and "follow" 2 appears as the
    // picture "tag2".
    for (const char* words : {"ミルカ", "パーティLv：12", "総合力 ----", "tag2"})
        EXPECT_TRUE(player.sees(words)) << words;
}
