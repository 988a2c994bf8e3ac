// Both windows of the invitations, which no screen opens yet.
#include "coop/invite/invite.h"

#include "server/local_store.h"
#include "shell/game_master.h"
#include "tests/localserver/device.h"
#include "tests/played.h"

namespace {

class Invitations : public PlayedTest {
protected:
    Invitations() { player.play("mode_friend", {}); }
    void open(void (*window)(View&)) {
        // The window is built on the view that shows now, which is why the constructor opens a
        // screen first.
        window(*gameMaster().nowView());
        player.frames(60);
    }
};

}  // namespace

TEST_F(Invitations, ACodeFromTheListIsEnteredOnce) {
    open(makeCodeInputView);
    EXPECT_TRUE(player.sees("招待コードを入力"));
    tap("コードをコピー");
    tap("送信");
    EXPECT_TRUE(player.sees("招待コードを受け付けました"));
    EXPECT_TRUE(player.sees("既に招待されています"));
}

TEST_F(Invitations, ATypedCodeCannotChangeTheRequest) {
    open(makeCodeInputView);
    tap("招待コードを入力");
    // The signs & and @ part the fields of a request, so this code would add a mid if it were sent
    // as typed; it must be refused as a wrong code.
    player.type("A&mid@1");
    player.frames(10);
    tap("送信");
    EXPECT_TRUE(player.sees("招待コードを確認して下さい"));
}

TEST_F(Invitations, TheHintShowsOnceWhereItsMarkExists) {
    addCheck("tutoChecks", 1301);
    open(makeCodeInputView);
    const char* hint = "上の欄に入力しよう！";
    EXPECT_TRUE(player.sees(hint));
    player.tapAt(160, 420);
    player.frames(30);
    EXPECT_FALSE(player.sees(hint));
    open(makeCodeInputView);
    EXPECT_FALSE(player.sees(hint));
}

TEST_F(Invitations, ALetterThatWasNotSentStaysOpen) {
    RemoteDevice guest([this]() -> LocalServer& { return player.server(); }, "900000000001-1700000000");
    guest.login();
    // With this note the guest counts as invited by the player, which gives the list someone to
    // write to.
    Value invited =
        Value::object({{"name", "友"}, {"notes", Value::object({{"invitedBy", player.get("AID")}})}});
    player.server().order(Value::object({{"order", "player"}, {"mid", guest.account}, {"set", invited}}));
    open(makeInviteView);
    tap("招待リスト");
    tap("メール");
    // Status 200 with an error inside is a refusal by the game's server, not a broken connection.
    // The order serves for one request, so the second letter goes out without its being lifted,
    // and its button is there only because the window stayed open.
    player.server().order(Value::object({{"order", "fail"},
                                         {"only", "inviteMail"},
                                         {"status", 200},
                                         {"text", "{\"result\":\"error\",\"info\":\"mail\"}"}}));
    tap("送信");
    EXPECT_TRUE(player.sees("今日はすでにメールを送信済みです"));
    player.frames(200);
    tap("送信");
    EXPECT_TRUE(player.sees("メールを送信しました"));
}
