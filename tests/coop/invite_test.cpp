// Both windows of the invitations, which no screen opens yet.
#include "coop/invite/invite.h"

#include "server/local_store.h"
#include "shell/game_master.h"
#include "tests/played.h"

namespace {

class Invitations : public PlayedTest {
protected:
    Invitations() { player.play("mode_friend", {}); }
    void open(void (*window)(View&)) {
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
