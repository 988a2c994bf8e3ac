// The home as a player meets it: what greets him, what he can tap, what he is asked to do and what he gets.
#include "home/banner_carousel.h"
#include "home/home_screen.h"
#include "home/mission.h"
#include "home/wandering.h"
#include "localserver/server.h"
#include "server/loaders.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/small_files.h"
#include "shell/view.h"
#include "tests/faults.h"
#include "tests/played.h"

namespace {

// The tests let the home come up, change what the server answers or what the game state holds, and
// read the result from the things seen on the screen. Where a new answer from the server matters,
// the home has to be opened again, for that is when it asks.
class Home : public PlayedTest {
protected:
    void nextDay() {
        // The clock is set by its whole distance, not by a step, so the days add up: 86400 for the
        // first call, 172800 for the second.
        player.server().order(Value::object({{"order", "clock"}, {"ahead", day += 24 * 3600}}));
    }
    // Counts exact matches only, so a number inside a longer text doesn't count.
    int shown(const std::string& text) const {
        auto seen = player.seen();
        return int(std::ranges::count(seen, text, &Seen::text));
    }

    // What can be claimed stands at the top of the list. The plate on the button's lower edge is a part of
    // it.
    void claimFirst() {
        auto seen = player.seen();
        // Everything that isn't a claim button is given the height 1000, so the topmost button
        // wins. At least one must be in view, or the first thing seen would be tapped.
        auto button = std::ranges::min_element(
            seen, {}, [](const Seen& each) { return each.text == "kobetsu_get" ? each.y : 1000; });
        player.tapAt(button->x, button->y + 16);
    }
    // They come last, and nothing greets the player after them.
    void closeNews() {
        ASSERT_TRUE(player.untilText("今日は表示しない"));
        EXPECT_FALSE(game.FIRST_START_NEWS_CHECK);
        tap("batu");
        EXPECT_TRUE(game.FIRST_START_NEWS_CHECK);
    }
    // The mission icon says that a reward waits.
    bool isMarked() const {
        auto seen = player.seen();
        // Other icons can carry a notice too; the position tells them apart.
        return std::ranges::any_of(
            seen, [](const Seen& each) { return each.text == "notice" && each.x > 290 && each.y < 160; });
    }

    // In seconds, though always whole days: how far the server's clock is ahead by now.
    int day = 0;
};

}  // namespace

TEST_F(Home, GreetsOnceInOrder) {
    ASSERT_EQ(player.comeHome(), "mode_home");
    // Each title is awaited only after the window before it was closed, which is what proves the
    // order.
    for (const char* title : {"月 ログインボーナス", "灯守さま歓迎ボーナス"}) {
        ASSERT_TRUE(player.untilText(title)) << title;
        ASSERT_TRUE(player.untilText("ログインボーナス ゲット"));
        // The same tap twice, too early and then sixty frames later: only the second may close the
        // gift.
        player.tapAt(160, 420);
        EXPECT_TRUE(player.sees("ログインボーナス ゲット")) << "the gift is still growing";
        player.frames(60);
        player.tapAt(160, 420);
        EXPECT_FALSE(player.sees("ログインボーナス ゲット"));
        tap("batu");
    }
    closeNews();
    EXPECT_EQ(shown("2"), 1) << "both gifts wait in the box";
    player.open("mode_home");
    player.frames(200);
    EXPECT_FALSE(player.sees("ボーナス"));
}

TEST_F(Home, ABonusThatTheLineSwallowedIsToldAtTheNextVisit) {
    // The server books the gift but its answer is lost, and with so many requests failing, asking
    // again doesn't help either.
    player.server().fail({.requests = 1000, .only = "loginpresent.php", .carriedOut = true});
    ASSERT_EQ(player.comeHome(), "mode_home");
    player.frames(400);
    // The news wait for the bonuses: as long as those are untold, they don't come up.
    EXPECT_FALSE(game.FIRST_START_NEWS_CHECK);
    // Zero requests to fail puts the line in order again.
    player.server().fail({.requests = 0});
    player.open("mode_home");
    ASSERT_TRUE(player.untilText("月 ログインボーナス"));
    player.frames(60);
    EXPECT_EQ(shown("check"), 1) << "today's gift was given once";
    tap("batu");
    ASSERT_TRUE(player.untilText("灯守さま歓迎ボーナス"));
    tap("batu");
    closeNews();
}

TEST_F(Home, ShowsHowFarTheNextLevelIs) {
    player.play("mode_home", {});
    player.frames(30);
    double need = game.NEXTEXP;
    ASSERT_GT(need, 0);
    std::string whole = numberText(need);
    // The second case has more experience than the level needs and must stop at the full amount:
    // with a need of 60, 67 would read 60/60.
    for (auto [exp, text] : {std::pair{3, "3/" + whole}, {int(need) + 7, whole + "/" + whole}}) {
        game.EXP = exp;
        // The new numbers are only in the game state, so the status must be drawn again. The cast
        // holds because the home is the view that is open.
        static_cast<HomeScreen*>(gameMaster().nowView())->makePlayerStatus();
        player.frames(20);
        EXPECT_TRUE(player.sees(text)) << text;
    }
    // At the highest level there is no next one to measure against, so both the numbers and the
    // gauge go.
    game.LEVEL_MAX = game.LEVEL;
    static_cast<HomeScreen*>(gameMaster().nowView())->makePlayerStatus();
    player.frames(20);
    EXPECT_TRUE(player.sees("-/-"));
    EXPECT_FALSE(player.sees("expgage"));
}

TEST_F(Home, AMissionIsClaimedOnceAndPays) {
    player.play("mode_home", {});
    player.frames(30);
    ASSERT_TRUE(isMarked()) << "today's first mission is the visit itself";
    tap("icon_mission");
    EXPECT_TRUE(player.sees("デイリーミッション"));
    double money = game.MONEY;
    claimFirst();
    ASSERT_TRUE(player.untilText("銀貨 x 500"));
    player.frames(30);
    EXPECT_EQ(game.MONEY, money + 500);
    tap("閉じる");
    EXPECT_FALSE(player.sees("mi_achieve"));
    // The button that is left belongs to a mission still to be done; it answers with a message
    // instead of a reward.
    tap("kobetsu_get");
    EXPECT_TRUE(player.sees("まだ達成していません"));
    tap("back");
    EXPECT_FALSE(isMarked()) << "nothing waits any more";

    nextDay();
    // The mark follows the server's answer, so moving the clock isn't enough without a new visit.
    player.open("mode_home");
    player.frames(30);
    EXPECT_TRUE(isMarked()) << "after midnight it begins anew";
}

TEST_F(Home, AClaimBringsWhateverTheServerGives) {
    player.play("mode_home", {});
    player.frames(60);
    tap("icon_mission");
    // Ordered once the list is open, so that only the claim meets this made-up reply. It mixes
    // four kinds of reward with a new level.
    player.server().fail({.answer = {.body = R"({"result": "OK",
        "reward": [{"t": "info", "no": 26010001, "qty": 4}, {"t": "vip", "qty": 10}, {"t": "exp", "qty": 90},
                   {"t": "equip", "no": 10002, "qty": 1, "equip": {"id": 900, "no": 10002, "viewflag": 1}}],
        "levelup": {"bLv": 1, "aLv": 2, "bStaminaMax": 60, "aStaminaMax": 61}})"},
                          .only = "t@get&"});
    // Someone who has no hammer yet has no row either and counts from 0.
    int hammers = loadItemData(26010001).value_or(OwnedItem{}).qty;
    claimFirst();
    player.frames(60);
    EXPECT_TRUE(player.sees("パーティLv")) << "a new level";
    player.frames(100);
    // The window of the new level comes first; the list of rewards can be read only after this
    // tap.
    player.tapAt(160, 240);  // the new level has been admired
    player.frames(30);
    for (const char* line : {"??? x4", "VIPポイント x 10", "パーティEXP x 90"})
        EXPECT_TRUE(player.sees(line)) << line;
    EXPECT_EQ(loadItemData(26010001).value_or(OwnedItem{}).qty, hammers + 4);
    // The piece is known by the id 900 from the reply, so it went from there into the local rows.
    EXPECT_EQ(loadEquipsData(900).no, 10002);
}

TEST_F(Home, BannersTurnByArrowAndSwipeAndLeadOn) {
    player.play("mode_home", {});
    player.frames(60);
    auto banners = Value::parse(R"([{"img": "image/document/banner/gacha.png", "link": "gacha"},
                                    {"img": "image/document/banner/campaign.png", "link": "冒険"}])");
    // Built by hand in the home's window, so the test knows both banners and their order.
    auto carousel = BannerCarousel::make(gameMaster().nowView()->windowGroup, banners);
    double y = carousel->y = 250, middle = carousel->x;
    // A banner counts as shown when it rests in the middle; one that is still sliding is further
    // off than 2.
    auto shows = [&](const std::string& name) {
        auto seen = player.seen();
        return std::ranges::any_of(seen, [&](const Seen& each) {
            return each.text == name && each.y == y && std::abs(each.x - middle) < 2;
        });
    };
    EXPECT_TRUE(shows("gacha"));
    // Forty to the left but 35 down. The next drag goes equally far to the left with only 10 down,
    // and that one turns.
    player.drag(middle, y, middle - 40, y + 35, 80);
    player.frames(40);
    EXPECT_TRUE(shows("gacha")) << "too steep for a swipe";
    player.drag(middle, y, middle - 40, y + 10, 80);
    player.frames(40);
    EXPECT_TRUE(shows("campaign"));
    // Together with the 40 frames above, 160 pass without a turn; the next 120 must bring it.
    player.frames(120);
    EXPECT_TRUE(shows("campaign")) << "a turn by hand gives it its full time";
    player.frames(120);
    EXPECT_TRUE(shows("gacha")) << "by itself";
    // With two banners a second slide would bring the first one back, so seeing the other proves
    // that the second call was ignored.
    carousel->slideBanner(-1);
    carousel->slideBanner(-1);
    player.frames(40);
    EXPECT_TRUE(shows("campaign")) << "one slide at a time";
    player.tapAt(middle, y);
    EXPECT_TRUE(player.untilView("mode_map"));
}

TEST_F(Home, ABannerWhosePictureNeverCameLeadsOnAllTheSame) {
    // Announced beforehand, as the lost picture will be reported.
    mayReport("missing picture");
    player.play("mode_home", {});
    player.frames(60);
    auto banners = Value::parse(R"([{"img": "image/document/banner/lost.png", "link": "mode_kingdom"}])");
    auto carousel = BannerCarousel::make(gameMaster().nowView()->windowGroup, banners);
    // Well off the centre, to show that the banner's area takes taps even with nothing drawn on
    // it.
    player.tapAt(carousel->x - 80, carousel->y + 25);
    EXPECT_TRUE(player.untilView("mode_kingdom", 120));
}

TEST_F(Home, WhatTheServerClosesDoesNotOpen) {
    player.play("mode_home", {});
    player.frames(60);
    // Setting and mission are closed by flag 0. The present box isn't named under "open" at all,
    // and the last tap shows that it opens even so.
    player.server().fail({.answer = {.body = R"({"result": "OK", "present": 0, "banner": "",
                                "open": {"news": {"flag": 1}, "setting": {"flag": 0}, "mission": {"flag": 0}}})"},
                          .only = "t@check"});
    player.open("mode_home");
    player.frames(60);
    EXPECT_FALSE(isMarked());
    EXPECT_FALSE(player.sees("bannerframe"));
    EXPECT_EQ(shown("0"), 1) << "the present box is open and empty";
    tap("icon_mission");
    tap("icon_setting");
    player.tapAt(36, 66);
    player.frames(60);
    EXPECT_FALSE(player.sees("back")) << "no window is open";
    tap("icon_present");
    EXPECT_TRUE(player.sees("一括受取"));
}

TEST_F(Home, AnAccountOfAnotherDeviceLeadsOutOfTheGame) {
    player.play("mode_home", {});
    player.frames(60);
    std::string server = std::to_string(game.SERVER_NO.value_or(0));
    // The stored id no longer fits the account that is logged in; the next visit to the home
    // notices it.
    dataSaveSys("idsFirst_" + server, 5);
    dataSaveSys("uuidSpare_" + server, "");  // else the stamp would count as damaged
    player.open("mode_home");
    ASSERT_TRUE(player.untilText("データに不整合が発生いたしました。"));
    tap("button_yes");
    ASSERT_TRUE(player.untilView("mode_logo"));
    player.frames(20);
    EXPECT_FALSE(player.sees("camp")) << "the footer would lead back into the account";
}

TEST_F(Home, WhoWandersComesToAnEnd) {
    player.play("mode_home", {});
    player.frames(60);
    auto spot = Group::make(gameMaster().nowView()->windowGroup, 0, 0);
    auto figure = newChara(spot, "10001", "idle");
    wanderStep(spot, figure, "walk");
    player.frames(60);
    EXPECT_NE(spot->x, 0);
    // The walk began at x 0, so the sign of x tells the direction taken.
    EXPECT_EQ(figure->xScale > 0, spot->x > 0) << "he looks where he goes";
    // The time he takes varies, hence the long limit; the wait ends as soon as he is gone.
    EXPECT_TRUE(player.until([&] { return !alive(spot); }, 60 * 600)) << "sooner or later he falls";
}

TEST(Missions, AreListedByWhatCanBeDoneWithThem) {
    Value reply = Value::parse(R"({"result": "OK",
        "a": {"flag": 0, "no": 1}, "b": {"flag": 1, "no": 7}, "c": {"flag": -1, "no": 2}, "d": {"flag": 1, "no": 3},
        "e": {"flag": 2, "no": 4}, "f": {"no": 5}, "g": {"flag": 0, "no": 0, "type": "battle"}})");
    auto order = [&](bool byNumber) {
        std::string keys;
        for (const Mission& mission : missionsOf(reply, byNumber))
            keys += mission.key;
        return keys;
    };
    // Claimable ones (flag 1) lead, then those under way (0), then -1. By number that is d 3, b 7,
    // then g 0, a 1, then c. Flag 2, a missing flag and the "result" entry, which is no mission,
    // are left out.
    EXPECT_EQ(order(true), "dbgac");
    // Without sorting by number the groups stay as they are, and within each the order of the
    // reply holds: b before d, a before g.
    EXPECT_EQ(order(false), "bdagc");
}
