// The player's menu, entry by entry, as a player uses it.
#include "engine/system.h"
#include "engine/web_page.h"
#include "home/input_view.h"
#include "home/web_pages.h"
#include "localserver/server.h"
#include "server/loaders.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/sound_effects.h"
#include "tests/browser.h"
#include "tests/played.h"

#include <httplib.h>
#include <thread>

namespace {

// Goes through the home's menu the way a player does: open it by its icon, scroll an entry into
// reach, tap it, then check the words on the screen or the game's state. The helpers outside the
// fixture take the Harness as an argument, so that tests which need a browser or a documents
// folder of their own can share them; the fixture wraps them around its own player. Tests that let
// requests fail and then try again lift the fault in between by setting requests to 0.
void openMenu(Harness& player) {
    player.frames(60);
    EXPECT_TRUE(player.tap("icon_setting"));
    player.frames(60);
}

// Scrolls to the entry first.
void choose(Harness& player, const std::string& entry) {
    // Being found is not enough: the entry must lie between 140 and 370 in height, or the list is
    // moved on.
    auto isInReach = [&] {
        auto seen = player.seen();
        auto found = std::ranges::find(seen, entry, &Seen::text);
        return found != seen.end() && found->y > 140 && found->y < 370;
    };
    for (int i = 0; i < 20 && !isInReach(); i++) {
        // Each drag goes up by 24, far less than the 230 of the band, so an entry cannot jump past
        // it unseen. The list moves one way only: an entry that already lies above the band is not
        // brought back, and the tap below then reports it by name.
        player.drag(150, 330, 150, 306, 600);
        player.frames(30);
    }
    EXPECT_TRUE(player.tap(entry)) << entry;
    player.frames(60);
}

class PlayerMenu : public PlayedTest {
protected:
    PlayerMenu() { enter({}); }

    // The constructor has already entered with a plain player. A test that needs another one calls
    // this again, which starts the home and opens the menu anew.
    void enter(const Harness::Player& who) {
        player.play("mode_home", who);
        open();
    }
    void open() { openMenu(player); }
    // The member hides the free function of the same name, so the call needs the :: to reach it.
    void choose(const std::string& entry) { ::choose(player, entry); }
    // Into the field, in place of what it holds.
    void write(const std::string& text) {
        player.tapAt(262, 175);
        player.frames(2);
        // The longest text typed through here has ten letters, so twenty strokes empty the field.
        // Strokes on an empty field do no harm.
        for (int i = 0; i < 20; i++)
            player.key("backspace");
        player.type(text);
    }
    void readsAfter(const std::string& typed, const std::string& words) {
        write(typed);
        tap("決定");
        EXPECT_TRUE(player.sees(words)) << typed;
        // Several cases in a row expect the same words. Without this pause, a message left from
        // one case could let the next one pass.
        player.frames(200);
    }
};

}  // namespace

TEST_F(PlayerMenu, HasNoGapWhereAPageIsMissing) {
    EXPECT_TRUE(player.sees("原作"));
    choose("ヘルプ");
    std::string help = player.get("page").text("");
    EXPECT_NE(help.find("/pages/support?mid=" + player.get("AID").text("") + "&"), std::string::npos) << help;
    player.tapAt(300, 20);
    player.frames(10);
    game.APPMASTERS.set("supurl", "");
    tap("back");
    open();
    choose("オプション");
    EXPECT_FALSE(player.sees("ヘルプ"));
}

TEST_F(PlayerMenu, APageGivesWayToTheWordThatEndsALongAbsence) {
    choose("ヘルプ");
    player.suspend(2701);
    player.frames(60);
    // The question comes while the page is still open; that its button can be tapped shows that
    // the page no longer covers it.
    tap("button_yes");
    EXPECT_TRUE(player.untilView("mode_title"));
    EXPECT_FALSE(player.sees("top_window"));
}

TEST(PagesInTheGame, TalkBackByTheirLinks) {
    struct Case {
        const char* address;
        PageLink::Deed deed;
        std::string word = "";  // the player, or the mail's address
    };
    using enum PageLink::Deed;
    // All addresses are read for player 7. "close" does not count behind a host, but "homeRe"
    // does, and it wins over a coopIdSend in the same address. Of two coopIdSend the first counts:
    // 8 before 7 leads to friend 8. The player's own number leads home, and a missing number leads
    // to the friends with nobody named.
    for (const Case& each : std::vector<Case>{
             {"https://velmora.example/pages/support?mid=7&1775012400", load},
             {"gamelink:close", close},
             {"https://velmora.example/gamelink:close", load},
             {"https://velmora.example/gamelink:homeRe", home},
             {"gamelink:homeRe?coopIdSend8", home},
             {"gamelink:coopIdSend7", home},  // the player himself
             {"gamelink:coopIdSend8", friends, "8"},
             {"gamelink:coopIdSend8coopIdSend7", friends, "8"},
             {"gamelink:coopIdSend", friends},
             {"https://velmora.example/?to=mailto:a@b.example", mail, "mailto:a@b.example"},
         }) {
        PageLink link = pageLink(each.address, 7);
        EXPECT_EQ(link.deed, each.deed) << each.address;
        // No case expects both a mail and a player, so the two are joined and compared as one
        // word; a value in the wrong case shows up as well.
        EXPECT_EQ(link.mail + link.coopSend.text(""), each.word) << each.address;
    }
}

TEST(PagesInTheGame, LeadWhereThePlayerTaps) {
    if (!machineLetsBrowsersStart()) GTEST_SKIP();
    httplib::Server server;
    // Each link fills a quarter of the page, so a tap only has to hit the right quarter: close at
    // the top left, home at the top right, the friend at the bottom left and the mail at the
    // bottom right.
    server.Get("/", [](const httplib::Request&, httplib::Response& reply) {
        reply.set_content(
            R"(<!DOCTYPE html><style>a { position: fixed; width: 50%; height: 50%; background: red }</style>
            <a href="gamelink:close"></a> <a href="gamelink:homeRe" style="left: 50%"></a>
            <a href="gamelink:coopIdSend900001" style="top: 50%"></a>
            <a href="mailto:a@b.example" style="top: 50%; left: 50%"></a>)",
            "text/html");
    });
    server.Get("/flood", [](const httplib::Request&, httplib::Response& reply) {
        // Asks for a new address every 20 milliseconds without any tap: mailto:1, mailto:2 and so
        // on. If each were followed, the address compared below would keep changing.
        reply.set_content("<script>n = 0; setInterval(() => location = 'mailto:' + ++n, 20)</script>",
                          "text/html");
    });
    // The system picks a free port. It is bound before the thread starts, so the number is known
    // when the addresses are built.
    int port = server.bind_to_any_port("127.0.0.1");
    std::thread thread([&] { server.listen_after_bind(); });

    Harness player({.hasBrowser = true});
    player.play("mode_home", {});
    auto openHelp = [&](const std::string& path = "/") {
        game.APPMASTERS.set("supurl", "http://127.0.0.1:" + std::to_string(port) + path);
        choose(player, "ヘルプ");
    };
    // Until the page has come and heard it.
    auto tapUntil = [&](double x, double y, const std::function<bool()>& condition) {
        EXPECT_TRUE(player.until([&] { return alive(game.webView); }));
        // A living web view does not mean that its page has loaded, so taps are repeated, up to 60
        // times. The wait comes before each tap, so none is made once the condition holds; a late
        // one would fall on the menu beneath.
        for (int i = 0; i < 60 && !player.until(condition, 30); i++)
            player.tapAt(x, y);
        EXPECT_TRUE(condition());
    };
    auto isClosed = [] { return !alive(game.webView); };

    openMenu(player);
    openHelp("/flood");
    auto mail = [&] { return player.get("page").text(""); };
    tapUntil(80, 150, [&] { return !mail().empty(); });
    std::string first = mail();
    player.frames(60);
    EXPECT_EQ(mail(), first) << "one for each tap";
    player.tapAt(300, 20);
    player.frames(10);
    openHelp();
    tapUntil(80, 150, isClosed);
    EXPECT_TRUE(player.sees("ヘルプ"));
    openHelp();
    tapUntil(240, 400, [&] { return player.get("page").text("") == "mailto:a@b.example"; });
    tapUntil(240, 150, isClosed);
    EXPECT_TRUE(player.until([&] { return !player.sees("ヘルプ"); })) << "the home is built anew";
    // A closed page leaves the menu standing, but the link to the home has taken the menu away
    // with the old screen, so it has to be opened again.
    openMenu(player);
    openHelp();
    tapUntil(80, 400, isClosed);
    EXPECT_TRUE(player.untilView("mode_friend"));

    // Ends listen_after_bind. Without it the join would wait forever, and a thread that is not
    // joined ends the whole program when it is destroyed.
    server.stop();
    thread.join();
}

TEST_F(PlayerMenu, LeadsOutOnlyWhenThePlayerAgrees) {
    tap("公式サイト");
    tap("button_no");
    EXPECT_EQ(player.get("page").text(""), "");
    tap("公式サイト");
    tap("button_yes");
    EXPECT_NE(player.get("page").text("").find("/pages/official"), std::string::npos);
    choose("タイトルへ");
    tap("button_no");
    EXPECT_EQ(player.view(), "mode_home");
    tap("タイトルへ");
    player.tap("button_yes");
    EXPECT_TRUE(player.untilView("mode_title"));
}

TEST_F(PlayerMenu, ShowsBothBonusCalendars) {
    choose("ログインボーナス");
    for (const char* calendar : {"月 ログインボーナス", "灯守さま歓迎ボーナス"}) {
        // The second calendar is waited for only after the first has gone, so a missing one ends
        // the test at once.
        ASSERT_TRUE(player.untilText(calendar)) << calendar;
        player.frames(120);
        // The cross may not be there at the first tap, so its tap is not checked and the round is
        // repeated, three times at most, until the calendar has gone.
        for (int i = 0; i < 3 && player.sees(calendar); i++) {
            player.tapAt(160, 420);
            player.frames(60);
            player.tap("batu");
            player.frames(30);
        }
    }
}

TEST_F(PlayerMenu, ANameIsRefusedWithItsReasonAndTakenWhenItFits) {
    choose("パーティ名変更");
    readsAfter("", "名前を入力してください");
    readsAfter("a b", "使用できない文字が含まれています");
    readsAfter("a&b", "使用できない文字が含まれています");
    readsAfter("ほのお🔥", "使用できない文字が含まれています");
    // Ten letters against the limit of seven that the message names.
    readsAfter("ながすぎるなまえです", "パーティ名は全角７文字以内です");
    readsAfter("<b>", "使用出来ない文字があります");
    readsAfter("ともしび", "パーティ名を変更しました");
    EXPECT_EQ(player.get("NAME").text(""), "ともしび");
    EXPECT_FALSE(player.sees("決定"));
}

TEST_F(PlayerMenu, ANameWhoseAnswerWasLostCanBeTakenLater) {
    choose("パーティ名変更");
    // With carriedOut the server does change the name and only its answer is lost, so the player
    // reads of an error though the name is already his.
    player.server().fail({.requests = 100, .only = "t@changeName", .carriedOut = true});
    readsAfter("ともしび", "通信エラー");
    player.server().fail({.requests = 0});
    player.open("mode_friend");
    player.open("mode_home");
    open();
    choose("パーティ名変更");
    // The same name once more: the server already holds it and must still answer with success, not
    // refuse it as taken.
    readsAfter("ともしび", "パーティ名を変更しました");
    EXPECT_EQ(player.get("NAME").text(""), "ともしび");
}

TEST_F(PlayerMenu, AGiftCodeIsTakenOnce) {
    for (auto [code, words] : {std::pair{"GIBTSNICHT", "特典コードが見つかりません"},
                               {"😀'", "特典コードが見つかりません"},
                               {"PELLYN", "メールボックスにギフトが送信されました"},
                               {"PELLYN", "すでに使用されたコードです"},
                               {"KATARIBI", "同じタイプのコードは１度だけ使用出来ます"}}) {
        // The field closes after each code, also a refused one, so every round makes it anew. The
        // cast is to a reference and throws if the view is no MainScreen.
        makeInputView(dynamic_cast<MainScreen&>(*gameMaster().nowView()), InputMode::code);
        player.frames(60);
        readsAfter(code, words);
        EXPECT_FALSE(player.sees("決定"));
    }
}

TEST_F(PlayerMenu, TheHelperIsTheHeroWhoWasChosen) {
    enter({.heroes = {10002, 10003}});
    choose("助っ人設定");
    EXPECT_TRUE(player.sees("設定中"));
    player.tapAt(160, 215);  // the second row
    player.frames(90);
    tap("設定");
    EXPECT_TRUE(player.sees("助っ人を変更しました"));
    std::string avatar = player.get("AVATAR").text("");
    EXPECT_FALSE(avatar.starts_with("10001")) << avatar;
    EXPECT_TRUE(player.sees("設定中"));
}

TEST_F(PlayerMenu, APasswordIsPlainAndShort) {
    choose("引継ぎ設定");
    auto type = [&](const std::string& text) {
        player.tapAt(160, 223);
        player.frames(5);
        player.type(text);
        player.key("return");
        player.frames(10);
    };
    // Seventeen signs are typed and sixteen dots expected: the last is dropped in silence, not
    // refused. The whole text is compared, so a seventeenth dot would fail.
    type("abcdefgh123456789");
    auto seen = player.seen();
    EXPECT_TRUE(std::ranges::count(seen, std::string("●●●●●●●●●●●●●●●●"), &Seen::text));
    EXPECT_FALSE(player.sees("半角英数字以外は設定できません"));
    tap("設定する");
    EXPECT_TRUE(player.sees("パスワードを設定しました"));
    // Lets the word of success pass, or the last check of this test could still meet it.
    player.frames(200);
    type("pass!");
    EXPECT_TRUE(player.sees("半角英数字以外は設定できません"));
    tap("設定する");
    EXPECT_FALSE(player.sees("パスワードを設定しました"));
}

TEST_F(PlayerMenu, SynchronisingBringsBackWhatIsMissing) {
    std::size_t pieces = loadEquipsData().size();
    // Done after the pieces are counted, so that one is missing and the synchronising has to bring
    // the count back.
    saveEquip(Value::object({{"id", loadEquipsData()[0].id}, {"viewflag", 0}}));
    choose("データ同期");
    // A synchronising that fails must leave the player in the home with the menu open, as the
    // second attempt chooses from that same menu.
    player.server().fail({.requests = 1000, .only = "getEquips"});
    tap("実行");
    player.untilText("通信エラー", 6000);
    EXPECT_EQ(player.view(), "mode_home");
    EXPECT_TRUE(player.sees("ログインボーナス")) << "the menu stays";
    player.server().fail({.requests = 0});
    player.frames(200);
    choose("データ同期");
    tap("実行");
    EXPECT_TRUE(player.sees("データの同期を行いました"));
    EXPECT_EQ(loadEquipsData().size(), pieces);
}

TEST(PlayerOptions, SurviveARestart) {
    auto documents = std::filesystem::temp_directory_path() / "player_options_test";
    std::filesystem::remove_all(documents);
    // Two runs over one folder. The first finds the sounds at 1 and turns them off; its Harness
    // ends with the round, so the second starts from the files alone and must find 0. The music
    // stays at 1 in both, which shows that the right switch was tapped.
    for (double expected : {1, 0}) {
        Harness player({.documents = documents});
        EXPECT_EQ(gameMaster().sound->volume, expected);
        EXPECT_EQ(gameMaster().bgm->volume, 1);
        if (expected == 0) break;
        player.play("mode_home", {});
        openMenu(player);
        choose(player, "オプション");
        player.tap("ON");  // the lower one, of the sounds
        player.frames(60);
        EXPECT_TRUE(player.sees("OFF"));
    }
    std::filesystem::remove_all(documents);
}
