// The news, as they open by themselves and by the player's wish.
#include "engine/clock.h"
#include "home/news_memory.h"
#include "home/news_window.h"
#include "localserver/server.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "tests/played.h"

// Checks the news first as a bare rule, on plain values with no screen, and then as a window
// driven by taps in the home. The fixture enters the home once. Its helpers open the window with
// an onDone that counts into done, so a test sees both what stands on the screen and whether the
// waiting code has been let go. A server reply or fault must be set before the step that asks for
// it.
TEST(NewsMemory, ATickHoldsForItsDayAndForWhatThePlayerKnows) {
    struct Case {
        const char* what;
        NewsMemory before;
        int newest;
        bool opens;
        NewsMemory after;
    };
    const Case cases[] = {
        {"never ticked", {5, false, ""}, 9, true, {5, false, ""}},
        {"ticked today, nothing newer", {5, true, "042"}, 5, false, {5, true, "042"}},
        {"ticked today, the home told no number", {5, true, "042"}, 0, false, {5, true, "042"}},
        {"ticked today, newer news", {5, true, "042"}, 6, true, {6, false, "042"}},
        {"ticked on another day", {5, true, "041"}, 6, true, {5, false, "041"}},
    };
    // opensOn changes the memory it is asked of, so each case works on a copy. With 5 known and a
    // tick on "042", news 6 opens, id becomes 6 and flag falls; with the tick on "041", flag falls
    // too but id stays 5.
    for (const Case& each : cases) {
        NewsMemory memory = each.before;
        EXPECT_EQ(memory.opensOn("042", each.newest), each.opens) << each.what;
        EXPECT_EQ(memory.id, each.after.id) << each.what;
        EXPECT_EQ(memory.flag, each.after.flag) << each.what;
    }
}

namespace {

class News : public PlayedTest {
protected:
    News() {
        player.play("mode_home", {});
        player.frames(60);
    }

    void open(NewsCall call = {}) {
        call.onDone = [this] { done++; };
        makeInfomationWindow(static_cast<MainScreen&>(*gameMaster().nowView()), call);
        player.frames(60);
    }
    // Without forceOpen a tick can keep the window shut. The number is 9 each time, so a second
    // call brings nothing newer that would lift the tick.
    void openByItself() { open({.forceOpen = false, .newest = 9}); }
    void answerWith(const char* reply) {
        player.server().fail({.answer = {.body = reply}, .only = "news_proc.php"});
    }
    int marks() const {
        auto seen = player.seen();
        return int(std::ranges::count(seen, "New", &Seen::text));
    }
    // The label of the tick stands only on the list, so this is false while the page of a single
    // news is open.
    bool isOpen() const { return player.sees("今日は表示しない"); }

    int done = 0;
};

}  // namespace

TEST_F(News, AreNewOnce) {
    open();
    EXPECT_GE(marks(), 3);
    EXPECT_EQ(gameMaster().bgm->filename, "bgm/home.wav") << "not that of the pictures' download";
    tap("batu");
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(done, 1);
    open();
    EXPECT_TRUE(isOpen());
    EXPECT_EQ(marks(), 0);
}

TEST_F(News, StaySilentForTheDayOnceThePlayerHasSeenEnough) {
    openByItself();
    tap("今日は表示しない");
    tap("batu");
    openByItself();
    EXPECT_FALSE(isOpen());
    // One end comes from the cross, the other from the opening that showed nothing.
    EXPECT_EQ(done, 2) << "what waits for them goes on";
    open();
    EXPECT_TRUE(isOpen() && player.sees("check_on")) << "the icon opens them all the same";
    tap("batu");
    turnDeviceClock(deviceSeconds() + 86400);
    openByItself();
    EXPECT_TRUE(isOpen());
    EXPECT_FALSE(player.sees("check_on"));
}

TEST_F(News, EachHasAPageAndTheCrossLeadsBackToTheList) {
    open();
    tap("引継ぎパスワードの設定をおすすめします");
    EXPECT_TRUE(player.sees("受け取り日時 灯月 9日"));
    EXPECT_FALSE(isOpen());
    tap("一覧に戻る");
    EXPECT_TRUE(isOpen());
    tap("引継ぎパスワードの設定をおすすめします");
    tap("batu");
    EXPECT_TRUE(isOpen());
    EXPECT_EQ(done, 0);
    tap("batu");
    EXPECT_EQ(done, 1);
}

TEST_F(News, WithBrokenPicturesCanBeRead) {
    answerWith(R"({"1":{"id":1,"type":77,"title":"A title","img":"image/document/news/../x.png"}})");
    open();
    EXPECT_TRUE(player.sees("A title"));
    // Set after the list has come and before the tap, so that the page gets this reply and the
    // list got the former.
    answerWith(R"({"headerImg":["image/document/news/gone.png",7],"text":"A text","footerImg":"none"})");
    tap("A title");
    player.frames(60);
    EXPECT_TRUE(player.sees("A text") && player.sees("画像を表示できません"));
    EXPECT_EQ(player.view(), "mode_home");
}

TEST_F(News, ThatNeverComeKeepNobodyWaiting) {
    player.server().fail({.requests = 1000, .only = "news_proc.php"});
    openByItself();
    player.until([&] { return done > 0; });
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(isOpen());
}
