// The home's present icon, and the box behind it, as a player uses them.
#include "localserver/server.h"
#include "server/loaders.h"
#include "shell/game_state.h"
#include "tests/played.h"

namespace {

// Lays presents into the local server by orders and takes them out again through the box, with the
// buttons a player would use. Every test starts with goHomeWith, which fills the box before the
// home is opened for the second time, so that the icon can show what waits. What was received is
// then compared with the money, the level or the equipment, some of them noted beforehand. Faults
// on present.php show what becomes of a present whose answer is lost or late.
class Presents : public PlayedTest {
protected:
    void goHomeWith(int money, int swords = 0) {
        player.play("mode_home", {});
        send("money", 100, money);
        // Sent last, so the sword is the newest and stands at the top, where takeNewest finds it.
        send("item", 1, swords, 10002);
        player.open("mode_home");
        player.frames(30);
    }
    void send(const char* type, int qty, int count, int no = 0) {
        Value order =
            Value::object({{"order", "present"}, {"type", type}, {"qty", qty}, {"count", count}, {"no", no}});
        // A count of 0 sends no order at all, so goHomeWith(0) leaves the box as it is.
        if (count) player.server().order(order);
    }
    // The button of the newest one, at the top of the list.
    void takeNewest() {
        auto seen = player.seen();
        std::erase_if(seen, [](const Seen& each) { return each.text != "kobetsu_get"; });
        ASSERT_FALSE(seen.empty());
        auto top = std::ranges::min_element(seen, {}, &Seen::y);
        player.tapAt(top->x, top->y);
    }
    int rows() const {
        auto seen = player.seen();
        return int(std::ranges::count(seen, "kobetsu_get", &Seen::text));
    }
};

}  // namespace

TEST_F(Presents, TheBadgeCountsWhatWaits) {
    for (auto [count, badge] : {std::pair{0, ""}, {1, "1"}, {299, "99+"}}) {
        goHomeWith(count);
        auto seen = player.seen();
        // The number is looked for by its place beside the icon and not by its text, so that a
        // missing badge can be told from a wrong one.
        auto number = std::ranges::find_if(seen, [](const Seen& each) {
            return !each.isPicture && each.x > 290 && each.y > 185 && each.y < 205;
        });
        EXPECT_EQ(number == seen.end() ? "" : number->text, badge);
    }
}

TEST_F(Presents, AreTakenOneByOneAndAllAtOnce) {
    goHomeWith(3, 1);
    tap("icon_present");
    EXPECT_EQ(rows(), 4);
    std::size_t pieces = loadEquipsData().size();
    takeNewest();
    player.frames(60);
    EXPECT_TRUE(player.sees("衛兵の剣"));
    EXPECT_EQ(loadEquipsData().size(), pieces + 1);
    tap("batu");
    EXPECT_EQ(rows(), 3);
    double money = game.MONEY;
    tap("一括受取");
    EXPECT_TRUE(player.sees("×300"));
    // Three presents of 100 each.
    EXPECT_EQ(game.MONEY, money + 300);
    tap("batu");
    EXPECT_FALSE(player.sees("一括受取")) << "the empty box is closed";
    tap("icon_present");
    tap("一括受取");
    EXPECT_TRUE(player.sees("プレゼントがありません"));
}

TEST_F(Presents, ExperienceIsSeenOnThePlayersPanel) {
    goHomeWith(0);
    send("exp", 5000, 1);
    tap("icon_present");
    tap("一括受取");
    EXPECT_TRUE(player.sees("×5,000"));
    tap("batu");
    player.frames(30);
    EXPECT_GT(game.LEVEL, 1);
    EXPECT_TRUE(player.sees(numberText(game.EXP) + "/" + numberText(game.NEXTEXP)));
}

TEST_F(Presents, ALostAnswerIsBroughtAndNothingIsGivenTwice) {
    goHomeWith(2);
    double money = game.MONEY;
    tap("icon_present");
    // The server hands the present over and only the answer is lost. The second tap must bring
    // that answer and not take the next present: the money rises by 100 once, and one of two rows
    // is left.
    player.server().fail({.requests = 100, .only = "present.php", .carriedOut = true});
    EXPECT_TRUE(player.tap("kobetsu_get"));
    player.untilText("ネットワークエラー");
    player.server().fail({.requests = 0});
    player.frames(200);
    tap("kobetsu_get");
    EXPECT_TRUE(player.sees("プレゼント受け取り")) << "the answer that was lost";
    EXPECT_EQ(game.MONEY, money + 100);
    tap("batu");
    EXPECT_EQ(rows(), 1);
}

TEST_F(Presents, WhatComesAfterThePlayerHasLeftDrawsNothing) {
    goHomeWith(2, 1);
    tap("icon_present");
    std::size_t pieces = loadEquipsData().size();
    // The true answer, but late enough for the player to have left the box before it comes.
    player.server().fail({.requests = 1,
                          .answer = {.status = LocalServer::Fault::asUsual, .delay = 500},
                          .only = "present.php"});
    takeNewest();
    player.open("mode_home");  // left, and back again, before the answer
    player.frames(90);
    EXPECT_FALSE(player.sees("プレゼント受け取り"));
    EXPECT_EQ(loadEquipsData().size(), pieces + 1) << "what was given is there all the same";
}

TEST_F(Presents, ThousandsScrollLikeTen) {
    goHomeWith(2000);
    tap("icon_present");
    EXPECT_LT(rows(), 9) << "only what is in view is made";
    for (int i = 0; i < 3; i++)
        player.drag(150, 350, 150, 110, 100);
    player.frames(120);
    // Rows still stand here after three long drags, so they are made as the list moves.
    EXPECT_GE(rows(), 5);
}
