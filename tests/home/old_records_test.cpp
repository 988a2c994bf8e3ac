// Diamonds, time windows, the log of abuse and mails, which work on the server's plain tables.
#include "home/old_records.h"

#include "home/mail_composer.h"
#include "localserver/server.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/view.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// Runs helpers that read and write the server's tables against the local server, from within the
// home. Each test hands over a callback that stores the answer in a local, lets some frames pass
// and then checks the local or what the player sees. A local that keeps its starting value means
// that no answer came. Steps that end in the network error stand last in their tests, as the
// player is then led away from the home.
class OldRecords : public testing::Test {
protected:
    OldRecords() {
        player.play("mode_home", {});
        player.frames(60);
    }

    // Whether it was done; else the player reads of an error, and goes to the title.
    bool add(int amount) {
        bool isDone = false;
        addDiamond(*gameMaster().nowView(), amount, [&] { isDone = true; });
        player.frames(30);
        return isDone;
    }
    bool seesError() { return player.sees("ネットワークエラー"); }
    // Asks the table itself, not the game's own copy. -1 means that no number came; it cannot be a
    // balance, since the server refuses to write one below zero.
    int diamonds() {
        std::string reply;
        getDBsql("SELECT `id`, `diamond` FROM `players` WHERE `id` = " + std::to_string(game.AID) + ";",
                 [&](const ReplyEvent& event) { reply = event.response; });
        player.frames(3);
        return Value::parse(reply)[0]["diamond"].whole(-1);
    }

    Harness player;
};

}  // namespace

TEST_F(OldRecords, DiamondsStayWithinTheirLimits) {
    EXPECT_TRUE(add(5));
    EXPECT_TRUE(add(-5));
    EXPECT_EQ(diamonds(), 0);
    // 9999990 + 100 would be 10000090. The sum is cut to 9999999 and still counts as done.
    EXPECT_TRUE(add(9999990) && add(100));
    EXPECT_EQ(diamonds(), 9999999);
    EXPECT_TRUE(player.sees("9,999,999"));
    // 9999999 - 10000000 is -1, one below the limit. Taking too much is refused as a whole and not
    // cut to 0, so the balance stays.
    EXPECT_FALSE(add(-10000000));
    EXPECT_TRUE(seesError());
    EXPECT_EQ(diamonds(), 9999999);
}

TEST_F(OldRecords, NoClientWritesWhatIsNotItsOwn) {
    auto save = [&](const char* table, const Value& key, const Value& values) {
        std::string reply;
        saveDB(
            table, key, values, [&](const ReplyEvent& event) { reply = event.response; }, false);
        player.frames(3);
        return reply;
    };
    Value mine = Value::object({{"id", game.AID}}), other = Value::object({{"id", game.AID + 1}});
    // The one write that is accepted. Each refusal below differs from it in a single thing: the
    // row, a value one above the upper limit, a value below zero, or the column.
    EXPECT_EQ(save("players", mine, Value::object({{"diamond", 7}})), "UPDATE");
    EXPECT_EQ(save("players", other, Value::object({{"diamond", 7}})), "error");
    EXPECT_EQ(save("players", mine, Value::object({{"diamond", 10000000}})), "error");
    EXPECT_EQ(save("players", mine, Value::object({{"diamond", -1}})), "error");
    EXPECT_EQ(save("players", mine, Value::object({{"money", 7}})), "error");
    std::string reply;
    getDBsql("DELETE FROM `players`;", [&](const ReplyEvent& event) { reply = event.response; });
    player.frames(3);
    EXPECT_EQ(reply, "MISS");
}

TEST_F(OldRecords, ATimeWindowGoesByTheServersClock) {
    struct Case {
        double ahead, start, end;  // of the server's clock
        int answer;                // -1: none
    };
    for (Case each :
         {Case{0, -10, 10, 1}, {0, 5, 10, 0}, {0, -10, -5, 0}, {58, -10, 10, 1}, {60, -10, 10, -1}}) {
        // Taken before the clock is moved, so the window lies around the unmoved time. A clock 58
        // ahead still gets its answer; at 60 none comes and answer stays -1.
        double now = game.TimeMaster;
        int answer = -1;
        game.TimeMaster += each.ahead;
        checkRaidTime(now + each.start, now + each.end, [&](bool isOpen) { answer = isOpen; });
        player.frames(3);
        EXPECT_EQ(answer, each.answer) << each.ahead << " " << each.start;
    }
    EXPECT_TRUE(seesError());
}

TEST_F(OldRecords, AMailHasAtMostAHundredLetters) {
    bool isClosed = false;
    messageSendFunc(gameMaster().window_ui, gameMaster().window_ui, game.AID, [&] { isClosed = true; });
    auto tap = [&](const std::string& text) {
        EXPECT_TRUE(player.tap(text)) << text;
        player.frames(60);
    };
    tap("ok");
    EXPECT_FALSE(player.sees("送信")) << "nothing typed yet";
    std::string letters;
    for (int i = 0; i < 101; i++)
        letters += "あ";
    player.tapAt(160, 192);
    player.frames(3);
    player.type(letters);
    tap("ok");
    EXPECT_TRUE(player.sees("メッセージは100文字までです\n現在101文字"));
    player.tapAt(160, 240);
    player.frames(60);
    player.tapAt(160, 192);
    player.frames(3);
    // Takes the 101 letters to 100, the most that is allowed.
    player.key("backspace");
    tap("ok");
    // Leads back from the question to the text, which is kept: the next ok asks again though
    // nothing new was typed.
    tap("修正");
    tap("ok");
    tap("送信");
    EXPECT_TRUE(player.sees("メッセージを送信しました"));
    EXPECT_TRUE(isClosed);
}
