// The gacha as a player meets it: the lobby, the draw, and the show of what it brought.
#include "engine/files.h"
#include "engine/strings.h"
#include "localserver/server.h"
#include "server/loaders.h"
#include "shell/command.h"
#include "shell/game_state.h"
#include "tests/harness.h"
#include "tools/folders.h"

#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

// Plays the gacha through a Harness. enter() starts at home with the given balances and goes on to
// the lobby, draw() presses a button and confirms, and skipShow() passes the show and comes back
// to the lobby. The frames run after each step give the screen time to change before the next one
// looks at it.
class Gachas : public testing::Test {
protected:
    explicit Gachas(const Harness::Options& options = {}) : player(options) {}

    void enter(int gems, int money = 0) {
        Value set = Value::object({{"gemfree", gems}, {"money", money}, {"equipMax", 200}});
        player.play("mode_home", {.flags = "[gacha1st][gacha2nd]", .set = set});
        player.frames(30);
        tap("gacha");
        // A failed ASSERT leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(player.untilText("1回まわす"));
        player.frames(60);
    }
    void tap(const std::string& text) {
        EXPECT_TRUE(player.tap(text)) << text;
        player.frames(30);
    }
    // Tests that read the question in between tap the two buttons themselves.
    void draw(const std::string& button) {
        tap(button);
        tap("button_yes");
    }
    // Past the whole show to its summary, and back to where it came from.
    void skipShow() {
        ASSERT_TRUE(player.untilView("mode_gacha_play"));
        player.frames(60);
        tap("skip");
        player.frames(150);
        player.tapAt(160, 30);
        ASSERT_TRUE(player.untilView("mode_gacha"));
        player.frames(60);
    }

    Harness player;
};

// A gacha may let its players wait between free draws.
class GachasWithPauses : public Gachas {
protected:
    // The changed copy must exist before the Harness opens it. The function is static because it
    // runs while the base class is not yet built.
    GachasWithPauses() : Gachas({.content = contentWithPauses()}) {}
    ~GachasWithPauses() override { std::filesystem::remove_all(folder()); }

private:
    static std::filesystem::path folder() {
        return std::filesystem::temp_directory_path() / ("gacha_test_" + std::to_string(getpid()));
    }
    static std::filesystem::path contentWithPauses() {
        std::filesystem::copy(contentFolder(), folder(), std::filesystem::copy_options::recursive);
        std::string gachas = readFile(folder() / "gacha.json").value();
        // This matches the text literally: with other spacing or numbers in gacha.json nothing is
        // replaced, the pause stays 0 and the countdown is missing.
        replaceAll(gachas, R"("freeMax": 3, "freePause": 0)", R"("freeMax": 3, "freePause": 600)");
        // The unnamed stream is closed at the end of this statement, so the file is complete when
        // the folder is handed on.
        std::ofstream(folder() / "gacha.json") << gachas;
        return folder();
    }
};

}  // namespace

TEST_F(Gachas, TenAreDrawnFromHomeByTouchAndOwnedAfterwards) {
    enter(6000);
    std::size_t pieces = loadEquipsData().size();
    tap("10回まわす");
    EXPECT_TRUE(player.sees("消費　　10回　2,700ジェイル"));
    tap("button_yes");
    skipShow();
    EXPECT_EQ(loadEquipsData().size(), pieces + 10);
    // 6000 less the 2700 named in the question.
    EXPECT_EQ(game.GEM, 3300);
    tap("back");
    EXPECT_TRUE(player.untilView("mode_home"));
}

TEST_F(Gachas, ADrawWhoseAnswerWasLostComesAtTheNextTryAndIsPaidOnce) {
    enter(6000);
    std::size_t pieces = loadEquipsData().size();
    // The server carries the draw out but its answer is lost, so the gems are spent and the player
    // has seen nothing.
    player.server().fail({.requests = 100, .only = "gacha_proc", .carriedOut = true});
    draw("10回まわす");
    EXPECT_TRUE(player.untilText("ネットワークエラー", 6000));
    player.server().fail({.requests = 0});
    player.frames(200);
    EXPECT_EQ(player.view(), "mode_gacha");
    draw("10回まわす");
    skipShow();
    // Ten pieces and not twenty, and 2700 gems paid once: the second try brought the first draw.
    EXPECT_EQ(loadEquipsData().size(), pieces + 10);
    EXPECT_EQ(game.GEM, 3300);
}

TEST_F(GachasWithPauses, FreeDrawsAreCountedAndTheirClockOpensTheNext) {
    enter(0, 0);
    tap("銀貨ガチャ");
    EXPECT_TRUE(player.sees("1日3回無料！"));
    EXPECT_TRUE(player.sees("あと3回"));
    tap("1回まわす");
    EXPECT_TRUE(player.sees("いまだけ無料！"));
    tap("button_yes");
    skipShow();
    EXPECT_TRUE(player.sees("無料ガチャまで")) << "and the same gacha is chosen";
    draw("1回まわす");
    EXPECT_TRUE(player.sees("銀貨が足りません"));
    // This skips 590 of the 600. The 900 frames below, 15 seconds at 60 a second, use up the rest
    // while the detail window is open.
    player.server().order(Value::parse(R"({"order":"clock","ahead":590})"));
    tap("gacha");
    player.frames(60);
    tap("銀貨ガチャ");
    EXPECT_FALSE(player.sees("あと2回"));
    tap("help_bt");
    player.frames(900);  // the clock runs out, but nobody takes the window away
    EXPECT_TRUE(player.sees("銀貨ガチャの出現割合"));
    tap("batu");
    player.frames(120);  // now the lobby looks again
    tap("銀貨ガチャ");
    EXPECT_TRUE(player.sees("あと2回"));
}

TEST_F(Gachas, NobodyPaysForADrawThatWasCalledFree) {
    enter(6000);
    // The free draw is used up by another request while the lobby still offers it. The server then
    // has to refuse, not charge.
    player.askElsewhere("gacha_proc.php", command("roll", {{"gid", 1}, {"cnt", 1}}));
    tap("1回まわす");
    EXPECT_TRUE(player.sees("いまだけ無料！"));
    tap("button_yes");
    EXPECT_TRUE(player.untilText("本日の無料ガチャは使用済みです"));
    player.frames(120);
    EXPECT_EQ(game.GEM, 6000);
    tap("1回まわす");
    EXPECT_TRUE(player.sees("消費　　1回")) << "the lobby has looked again";
}

TEST_F(Gachas, WhoLacksGemsIsAskedToBuySome) {
    enter(200);
    draw("1回まわす");  // today's free one
    skipShow();
    // The free draw left the 200 gems alone, and they are too few for a paid one.
    draw("1回まわす");
    EXPECT_TRUE(player.sees("ジェイルが足りません。"));
    EXPECT_EQ(player.view(), "mode_gacha");
    EXPECT_EQ(game.GEM, 200);
}

TEST_F(Gachas, OneThatEndedMeanwhileSaysSoAndCostsNothing) {
    enter(6000);
    // Only requests that contain this text get the answer, so the lobby still opens as usual. The
    // player reads the server's own words.
    player.server().fail(
        {.answer = {.body = R"({"result":"error","messe":"このガチャは終了しました"})"}, .only = "t@roll&"});
    draw("10回まわす");
    EXPECT_TRUE(player.sees("このガチャは終了しました"));
    EXPECT_EQ(player.view(), "mode_gacha");
    EXPECT_EQ(game.GEM, 6000);
}

TEST_F(Gachas, TheDetailWindowTellsRatesAndItems) {
    enter(0);
    tap("help_bt");
    player.frames(30);
    EXPECT_TRUE(player.sees("攻撃力"));
    EXPECT_TRUE(player.sees("星ふる夜の出現割合"));
    EXPECT_TRUE(player.sees("★5："));
    // The rates are in sight at once; the finger moves up 240 points to bring the items into the
    // window.
    player.drag(160, 300, 160, 60, 200);
    player.frames(60);
    EXPECT_TRUE(player.sees("灯守の長剣"));
    tap("batu");
    player.frames(30);
    EXPECT_FALSE(player.sees("★5："));
}

TEST_F(Gachas, TheTutorialsDrawsAreShownAndLeadOn) {
    struct Step {
        int story;
        const char *flags, *line;
        int then;
        const char* next;
    };
    // The first draw takes the story from 1500 to 1600 and leads to the hero view, the second from
    // 2200 to 7777 and home.
    for (const Step& step : {Step{1500, "", "なにが入ってるのかな？", 1600, "mode_hero"},
                             Step{2200, "[gacha1st]", "お祝いだから", 7777, "mode_home"}}) {
        Value set = Value::object({{"flags", step.flags}});
        player.play("mode_map", {.story = step.story, .flags = step.flags, .set = set});
        player.frames(30);
        player.open("mode_gacha");
        ASSERT_TRUE(player.untilText("1回まわす"));
        player.frames(60);
        EXPECT_TRUE(player.sees(step.line));
        player.tapAt(160, 405);  // in the dark
        player.frames(30);
        EXPECT_EQ(player.view(), "mode_gacha");
        // A plain tap instead of draw(), since no question follows that could be confirmed.
        tap("1回まわす");
        EXPECT_TRUE(player.untilView("mode_gacha_play")) << "without a question";
        EXPECT_EQ(game.PLAYERSTORY, step.then);
        player.frames(30);
        tap("skip");
        player.frames(30);
        player.tapAt(160, 40);
        // The offer is declined if it appears within 60 frames; otherwise the next view must come
        // by itself.
        if (player.untilText("音楽ファイル", 60)) tap("button_no");  // the last files, at the tutorial's end
        EXPECT_TRUE(player.untilView(step.next));
    }
}
