// The lessons of the first fight, as a new player meets them.
#include "server/local_store.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// endScene is where the view goes after the fight, so both lessons could end at home.
Value postFor(int stage) {
    return Value::object(
        {{"mode", "campaign"}, {"cid", stage}, {"endScene", "mode_home"}, {"endScenePost", Value::object()}});
}

}  // namespace

TEST(Lessons, TheFirstFightWaitsForThePlayersSpecial) {
    Harness player;
    player.play("mode_battle", {}, postFor(21));
    player.untilText("skip", 200);
    player.tap("skip");
    ASSERT_TRUE(player.untilText("攻撃は自動で行われます"));
    player.tapAt(160, 100);
    ASSERT_TRUE(player.untilText("battle_arrow", 6000));
    player.tap("battle_arrow");
    ASSERT_TRUE(player.untilText("スキルゲージがたまったら", 6000));
    // Far longer than a reader needs: the lesson must not go away by itself.
    player.frames(600);
    EXPECT_TRUE(player.sees("スキルゲージがたまったら")) << "it waits as long as it takes";
    player.tapAt(160, 100);
    EXPECT_TRUE(player.sees("スキルゲージがたまったら")) << "only his portrait can be touched";
    // His portrait, the one place that answers now. The tap before it, at 160, 100, was enough for
    // the first lesson but not for this one.
    player.tapAt(160, 450);
    EXPECT_TRUE(player.untilText("語り灯の一閃", 60)) << "the special has begun";
}

TEST(Lessons, AutoIsExplainedOnce) {
    Harness player;
    // Asks the stored row rather than the screen, since that row is what keeps the lesson from
    // coming again.
    auto isExplained = [] { return !localRow("tutoChecks", {{"no = 1000"}}).isAbsent(); };
    // Stage 21 counts as cleared, so the player is past the first fight.
    Value cleared = Value::object({{"notes", Value::object({{"stages", Value::object({{"21", 3}})}})}});
    player.play("mode_battle", {.set = cleared}, postFor(31));
    player.frames(60);
    player.tap("skip");
    ASSERT_TRUE(player.untilText("AUTOモードをONにすると", 600));
    // Seeing the lesson is not enough: the row is written only after the button has been tapped.
    EXPECT_FALSE(isExplained());
    player.tapAt(240, 55);
    player.frames(30);
    EXPECT_TRUE(isExplained());
    EXPECT_FALSE(player.sees("AUTOモードをONにすると"));
    EXPECT_TRUE(player.sees("AUTO_on"));
}
