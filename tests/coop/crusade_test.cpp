// The crusade as a player walks it: from the choice of a stage to its last chest.
#include "coop/crusade/crusade_run.h"
#include "localserver/server.h"
#include "server/last_party.h"
#include "server/local_store.h"
#include "shell/game_state.h"
#include "tests/played.h"

namespace {

class CrusadeScreen : public PlayedTest {
protected:
    // With three heroes whom nobody in the first stage can stop.
    void enter(const Value& set = Value::object()) {
        player.play("mode_home", {.flags = "[crusade1st]", .set = set});
        for (const char* hero :
             {"10004-20402-1020004-2020004", "10010-50402-1030303-2030204", "10003-30401-1030303-2030204"})
            player.server().order(Value::object({{"order", "hero"}, {"wears", hero}, {"lv", 60}}));
        // The heroes were ordered at the server after the home screen had opened, so the local
        // stores are read again before the party is kept and the crusade opens.
        localDBreload("heroes");
        localDBreload("equips");
        addCheck("tutoChecks", 1000);  // knows AUTO
        player.frames(10);
        keepLastParty({10004, 10010, 10003, 0, 0});
        player.open("mode_crusade");
        ASSERT_TRUE(player.untilText("到達ステージ"));
        player.frames(60);
    }
    void beginFirstStage() {
        tap("城門の外");
        tap("button_yes");
        ASSERT_TRUE(player.untilText("BATTLE 1"));
        player.frames(30);
    }
    // Needs the road of a begun stage on the screen and comes back to it, with the chest of the
    // battle still unopened.
    void fight() {
        ASSERT_TRUE(player.tapOnceThere("討伐準備"));
        ASSERT_TRUE(player.tapOnceThere("startA"));
        ASSERT_TRUE(player.untilView("mode_battle"));
        ASSERT_TRUE(player.untilText("next", 20000));
        // The party may have risen, which a tap acknowledges.
        for (int i = 0; i < 4 && player.view() == "mode_battle"; i++) {
            // Each round waits before it taps, and the loop ends as soon as the battle is left, so
            // no tap for the battle falls on the road.
            player.frames(120);
            player.tap("next");
        }
        ASSERT_TRUE(player.untilView("mode_crusade"));
        player.frames(60);
    }
    void openChest() {
        ASSERT_TRUE(player.tapOnceThere("TOUCH", "box"));
        ASSERT_TRUE(player.tapOnceThere("報酬獲得", "OK"));
    }
};

}  // namespace

TEST_F(CrusadeScreen, LeadsFromTheFirstNodeToTheLastChest) {
    enter();
    double coins = game.CRUSADECOIN;
    beginFirstStage();
    for (int battle = 1; battle <= 3; battle++) {
        fight();
        EXPECT_TRUE(player.sees("宝箱 獲得！")) << "after battle " << battle;
        openChest();
        if (battle != 1) continue;
        // Gives 0 while no chest is in sight. If it is missing before and after the drag, 0 > 0 +
        // 4 fails, so a lost chest cannot pass for a moved road.
        auto placeOfChest = [&] {
            const std::vector<Seen> seen = player.seen();
            auto chest = std::ranges::find(seen, "chest_B", &Seen::text);
            return chest == seen.end() ? 0 : chest->x;
        };
        double before = placeOfChest();
        // The finger moves by 8 and the chest must follow by more than 4, so a road that waits for
        // a long first stretch would fail.
        player.drag(160, 100, 168, 100, 300);
        EXPECT_GT(placeOfChest(), before + 4) << "the road moves with the finger from its first point";
    }
    EXPECT_TRUE(player.sees("討伐依頼クリア！"));
    EXPECT_TRUE(player.sees("CLEAR"));
    EXPECT_GT(game.CRUSADECOIN, coins);
}

TEST_F(CrusadeScreen, TheServerDecidesWhatIsOpen) {
    enter();
    EXPECT_TRUE(player.sees("ステージ1")) << "so far he has come";
    tap("橋のたもと");
    EXPECT_TRUE(player.sees("現在橋のたもとには行けません"));
    player.frames(200);
    tap("城門の外");
    EXPECT_TRUE(player.sees("城門の外に挑みますか？"));
    tap("button_no");
    EXPECT_TRUE(player.sees("到達ステージ"));
}

TEST_F(CrusadeScreen, AStageThatBeganWithoutAnAnswerIsEnteredAtTheNextTap) {
    enter();
    // The server carries the order out but its answer is lost: the stage has begun there while the
    // game does not know it. That is why the later tap, once the failures are switched off, leads
    // into battle 1 without a second button_yes.
    player.server().fail({.requests = 100, .only = "&check@0", .carriedOut = true});
    tap("城門の外");
    tap("button_yes");
    player.frames(200);
    player.server().fail({.requests = 0});
    tap("城門の外");
    EXPECT_TRUE(player.untilText("BATTLE 1", 200));
}

TEST_F(CrusadeScreen, ARetryIsFreeOnceThenCostsGems) {
    // The one free retry leaves the 40 gems alone, the second takes 30 and leaves 10. The third
    // cannot be paid with 10, so the shop opens and the 10 remain.
    enter(Value::object({{"gem", 0}, {"gemfree", 40}}));
    beginFirstStage();
    EXPECT_TRUE(player.sees("あと1回"));
    tap("リトライ");
    EXPECT_TRUE(player.sees("パーティを全回復・リトライしますか？"));
    tap("OK");
    ASSERT_TRUE(player.tapOnceThere("30で", "リトライ"));
    EXPECT_TRUE(player.sees("30を使用して"));
    tap("OK");
    player.frames(120);
    EXPECT_EQ(game.GEM, 10);
    tap("リトライ");
    tap("OK");
    EXPECT_TRUE(player.untilText("ジェイルの購入")) << "the shop helps out";
    EXPECT_TRUE(player.sees("ジェイルが足りません"));
    EXPECT_EQ(game.GEM, 10);
}

TEST_F(CrusadeScreen, AStageThatIsTooHardHoldsNobodyForLongerThanADay) {
    enter();
    beginFirstStage();
    fight();
    // Leaves for another screen and returns, so that the crusade is opened anew under the changed
    // clock.
    auto comeBack = [&] {
        player.open("mode_kingdom");
        player.frames(60);
        player.open("mode_crusade");
        player.frames(60);
    };
    // 86400 seconds are one day. After the first the run still stands at its chest and goes on to
    // battle 2; the retry then sets it back to battle 1. Only after the second order does the list
    // of stages return.
    player.server().order(Value::parse(R"({"order":"clock","ahead":86400})"));
    comeBack();
    openChest();  // which he has won on the day before
    EXPECT_TRUE(player.sees("BATTLE 2"));
    tap("リトライ");
    tap("OK");
    player.frames(60);
    comeBack();
    EXPECT_TRUE(player.sees("BATTLE 1")) << "he has just used up a retry";
    player.server().order(Value::parse(R"({"order":"clock","ahead":86400})"));
    comeBack();
    EXPECT_TRUE(player.sees("到達ステージ"));
}

TEST_F(CrusadeScreen, ShowsWhatAStageMayHold) {
    enter();
    tap("chest_bt");
    ASSERT_TRUE(player.untilText("ドロップ一覧"));
    tap("batu");
    EXPECT_FALSE(player.sees("ドロップ一覧"));
}
