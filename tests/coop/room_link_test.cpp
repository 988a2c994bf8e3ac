// The door to the rooms, as a player meets it: bad lines, refusals, and the application in the background.
#include "server/room_link.h"

#include "tests/coop/member.h"

namespace {

// Plays the real game through Harness and checks how getRoomLink() treats its player when lines
// break, rooms refuse or the application is put aside. Each test begins in the home view, mostly
// founds a room with gather(), and brings in a Member where a second player is needed; both talk
// through the exchange of the same harness. Answers arrive only as frames pass, so each request is
// followed by frames() or one of the until calls.
class Door : public testing::Test {
protected:
    Harness game;

    Door() {
        EXPECT_TRUE(game.play("mode_home", {.set = Value::object({{"stamina", 99}})}));
        game.frames(60);
    }
    int self() const { return game.get("AID").whole(); }
    // A room of this player, with its lobby.
    std::string gather() {
        game.open("mode_adventure", Value::object({{"phase", 30}, {"multi", true}}));
        std::string made;
        getRoomLink().createRoomToJoin({.id = self(), .roomName = "timeRift", .max = 5},
                                       [&](RoomResult, const std::string& room) { made = room; });
        EXPECT_TRUE(game.until([&] { return !made.empty(); }, 300));
        return made;
    }
};

}  // namespace

TEST_F(Door, WordsArriveUnderTheirSpeakersNameAlone) {
    std::string room = gather();
    Member other(game, 1);
    other.enter(room);
    game.frames(10);
    std::vector<std::pair<int, Value>> heard;
    getRoomLink().setNotificationListner(
        {.receiveFunc = [&](int sender, const Value& message) { heard.emplace_back(sender, message); }});
    // Sent past say(), which would overwrite roomlinkUserID with the speaker's real account. The
    // forged sender, the two texts that are no message objects and the one without a sender must
    // all be dropped.
    other.service.sendPeerUpdate("{\"type\":\"forged\",\"roomlinkUserID\":" + std::to_string(self()) + "}");
    other.service.sendPeerUpdate("no message");
    other.service.sendPeerUpdate("[1,2]");
    other.service.sendPeerUpdate("{\"type\":\"nameless\"}");
    other.say(Value::object({{"type", "stamp"}, {"mid", other.account()}}));
    game.frames(5);
    // A message that carries the player's own mid doesn't come back to him, one without it does.
    // With the stamp of the other player that makes two heard.
    getRoomLink().send(Value::object({{"type", "mine"}, {"mid", self()}}));
    getRoomLink().send(Value::object({{"type", "everybody's"}}));
    game.frames(10);
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[0].first, other.account());
    EXPECT_EQ(heard[1].second["type"].text(""), "everybody's");
    EXPECT_EQ(heard[1].first, self());

    EXPECT_TRUE(getRoomLink().getHostFlag());
    getRoomLink().exitRoom(true);
    game.frames(10);
    EXPECT_EQ(other.heard.back()["roomDelete"].whole(), 1) << "whoever ends a party says so";
    EXPECT_EQ(game.server().rooms().ownerOf(room), 0);
}

TEST_F(Door, ARefusalIsTriedAgainUnderAnotherName) {
    // Two refusals are overcome within the 300 frames that gather() waits. A hundred are more than
    // the link will try, so the player gets a notice and is sent home.
    game.rooms().refuse(2);
    EXPECT_FALSE(gather().empty());
    getRoomLink().exitRoom(true);
    game.rooms().refuse(100);
    getRoomLink().access(self());
    EXPECT_TRUE(game.untilText("通信状況が良い所で再度お試し下さい", 300));
    game.frames(30);
    game.tap("button_yes");
    EXPECT_TRUE(game.untilView("mode_home"));
}

TEST_F(Door, IsLeftByWhoeverIsCalledIntoAFightThatNobodyShares) {
    gather();
    game.open("mode_battle", Value::object({{"mode", "arena"}, {"multi", true}}));
    EXPECT_TRUE(game.untilText("ネットワークエラー", 300));
    EXPECT_EQ(getRoomLink().getRoomID(), "");
}

TEST_F(Door, ABrokenLineIsMendedWithoutAWord) {
    std::string room = gather();
    bool isLost = false;
    getRoomLink().setNotificationListner({.resumeDisconnectFunc = [&] { isLost = true; }});
    game.rooms().weather(self()).isCut = true;
    // 3600 frames are one minute, which the link bridges unnoticed. The second cut lasts 185
    // seconds, just over the three minutes for which a seat is kept, and so the room is lost.
    game.frames(60 * 60);
    game.rooms().weather(self()).isCut = false;
    game.frames(60);
    EXPECT_FALSE(isLost);
    EXPECT_EQ(getRoomLink().getRoomID(), room);

    game.rooms().weather(self()).isCut = true;
    game.frames(185 * 60);
    EXPECT_TRUE(isLost);
    EXPECT_EQ(getRoomLink().getRoomID(), "");
}

TEST_F(Door, WhoeverTurnsBackOnTheWayInMayComeAgain) {
    RoomLink& link = getRoomLink();
    bool hasAnswer = false;
    link.enterRoom({.id = self(), .type = "quick"},
                   [&](RoomResult, const std::string&) { hasAnswer = true; });
    // No frame has passed since enterRoom, so its answer is still on the way. It must not reach
    // the first callback, nor keep the second attempt from being answered.
    link.exitRoom(true);
    game.frames(60);
    EXPECT_FALSE(hasAnswer);
    link.enterRoom({.id = self(), .type = "quick"},
                   [&](RoomResult, const std::string&) { hasAnswer = true; });
    EXPECT_TRUE(game.until([&] { return hasAnswer; }, 300));
}

TEST_F(Door, WhoeverLosesHisSeatHearsOfIt) {
    std::string room = gather();
    bool isLost = false;
    getRoomLink().setNotificationListner({.resumeDisconnectFunc = [&] { isLost = true; }});
    // As the service does after three silent minutes.
    game.server().rooms().answer(self(), Value::object({{"do", "leave"}, {"id", room}}));
    // The player's own line is whole here; only his seat is gone, and he must be told without
    // having asked.
    EXPECT_TRUE(game.until([&] { return isLost; }, 60));
    EXPECT_EQ(getRoomLink().getRoomID(), "");
}

TEST_F(Door, AGuestWhoLooksAwayLosesHisPlace) {
    Member host(game, 1);
    host.makeRoom();
    game.frames(10);
    // enterParty uses ASSERT, which leaves only that helper when it fails; this wrapper ends the
    // test as well.
    ASSERT_NO_FATAL_FAILURE(enterParty(game, host.foundParty()));
    game.frames(60);
    game.suspend(5);
    EXPECT_TRUE(game.untilText("接続が切れました。", 100));
    // Both ends are checked: the guest reads that he was cut off, and the host's service hears him
    // leave.
    EXPECT_TRUE(game.until([&] { return !host.left.empty(); }, 100));
    game.frames(30);
    game.tap("button_yes");
    EXPECT_TRUE(game.untilView("mode_adventure"));
}
