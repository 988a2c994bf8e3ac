/*
 * Tests the lobby in three steps: the bare rule for setting out, the parties of several members
 * who exchange messages, and the whole game beside members played by the test. The leader admits
 * who joins and tells the list of members; guests answer with their hero and their readiness. The
 * played tests run over the local server, so a message needs some frames before its effect can be
 * checked.
 */
#include "server/room_link.h"
#include "tests/coop/member.h"

namespace {

const Value quest = Value::object({{"phase", 30}, {"multi", true}});

}  // namespace

TEST(LobbyMembers, WhatKeepsTheHostFromSettingOut) {
    LobbyMember host = {12, 10001}, guest = {57, 10002, "ok"}, late = {58, 0};
    struct Case {
        LobbyMembers members;
        int least;
        bool isLocked;
        Departure expected;
    };
    // The rows go through the rule in turn. Two members of at least three are too few, and a
    // leader with -1 has not decided, even if the guest is ready. The late one lacks his "ok",
    // while the host needs none. Two of two may lock the party, and five set out without a lock.
    // Once locked, two of three must fill up; a further hero under the leader's own number 12
    // counts as the third, though two places stay empty.
    const Case cases[] = {
        {{host, guest}, 3, false, Departure::tooFew},
        {{{12, -1}, guest}, 2, false, Departure::leaderUndecided},
        {{host, guest, late}, 3, false, Departure::notReady},
        {{host, guest}, 2, false, Departure::askToLock},
        {{host, guest, guest, guest, guest}, 3, false, Departure::askToGo},
        {{host, guest, {}, {}, {}}, 3, true, Departure::mustFill},
        {{host, guest, {12, 10005}, {}, {}}, 3, true, Departure::askToGo},
    };
    for (const Case& each : cases)
        EXPECT_EQ(checkDeparture(each.members, each.least, each.isLocked), each.expected)
            << toValue(each.members).dump();
    // Seven entries come in, but a list from outside is cut to the places a party has.
    EXPECT_EQ(readMembers(Value::parse("[{},{},{},{},{},{},{}]")).size(), mostMembers);
}

// Five members join, choose, change their minds and leave at random; each hears the others late, twice, in
// any order or not at all. Once each has spoken for the last time, all know the same, and nothing old changes
// it.
TEST(LobbyParty, AllKnowTheSameWhateverBecomesOfTheirWords) {
    constexpr int host = 1, people = 5;
    for (unsigned seed = 1; seed <= 300; seed++) {
        Random chance(seed);
        std::vector<std::unique_ptr<LobbyParty>> all(people);
        // Also serves for coming back: the new object replaces the old one and knows nothing of
        // what was heard before.
        auto enter = [&](int mid) {
            all[std::size_t(mid - 1)] = std::make_unique<LobbyParty>(mid, host, "名" + std::to_string(mid));
        };
        for (int mid = 1; mid <= people; mid++)
            enter(mid);
        struct Said {
            int sender;
            Value message;
        };
        // Nothing is ever taken out of this list, so a random pick from it may be old, repeated,
        // out of order or never made.
        std::vector<Said> said;
        auto say = [&](int mid, const Value& message) { said.push_back({mid, message}); };
        auto hearAny = [&](int mid) {
            const Said& any = said[std::size_t(chance.between(0, int(said.size()) - 1))];
            if (any.sender != mid) all[std::size_t(mid - 1)]->hear(any.sender, any.message);
        };
        LobbyParty& leader = *all.front();
        // Must come before the first step, because hearAny draws an index up to size - 1 and so
        // needs at least one message.
        say(host, leader.tellMembers());
        for (int step = 0; step < 100; step++) {
            // Deeds 4 to 9, and those whose condition fails, become listening, so at least six
            // steps in ten are expected to deliver a message.
            int mid = chance.between(1, people), deed = chance.between(0, 9);
            LobbyParty& member = *all[std::size_t(mid - 1)];
            if (deed == 0 && mid != host) {
                leader.admit(mid, member.nameOf(mid));
                say(host, leader.tellMembers());
            } else if (deed == 1 && mid != host && leader.remove(mid)) {
                enter(mid);  // when he comes back, it is a new lobby
                say(host, leader.tellMembers());
            } else if (deed == 2 && member.isIn(mid)) {
                // The step makes each choice of a run different, so an outdated one cannot look
                // like the newest.
                member.choose(10000 + step);
                say(mid, member.tellChoice());
            } else if (deed == 3 && member.isIn(mid)) {
                member.setReady(chance.between(0, 1));
                say(mid, member.tellReady());
            } else {
                hearAny(mid);
            }
        }
        for (int mid = 2; mid <= people; mid++)
            leader.admit(mid, "");
        for (int round = 0; round < 2; round++) {
            // The list is taken before the members answer, so the choices of one round reach the
            // others only with the next list. The choices of the second round therefore need the
            // last list after the loop.
            Value list = leader.tellMembers();
            for (int mid = 2; mid <= people; mid++) {
                all[std::size_t(mid - 1)]->hear(host, list);
                leader.hear(mid, all[std::size_t(mid - 1)]->tellChoice());
            }
        }
        Value last = leader.tellMembers();
        for (int mid = 2; mid <= people; mid++)
            all[std::size_t(mid - 1)]->hear(host, last);
        // The settling talk above was not put into said, so these 200 deliveries are all old words
        // and must leave every party as it is.
        for (int i = 0; i < 200; i++)
            hearAny(chance.between(1, people));
        for (int mid = 1; mid <= people; mid++) {
            const LobbyParty& member = *all[std::size_t(mid - 1)];
            EXPECT_EQ(member.members(), leader.members()) << "seed " << seed << ", member " << mid;
            EXPECT_TRUE(std::ranges::count(leader.members(), member.own())) << "he speaks for himself";
        }
        // Stops at the first seed that fails; its number in the message is enough to repeat the
        // run.
        if (HasFailure()) return;
    }
}

TEST(LobbyParty, NamesAreAsLongAsTheGameAllows) {
    LobbyParty party(12, 12, "主");
    // In JSON each quotation mark takes two characters, so uncut this name alone would fill
    // 180000; cut to 7 it takes 14.
    party.admit(57, std::string(90000, '"'));
    EXPECT_EQ(party.nameOf(57).size(), 7u);
    EXPECT_LT(party.tellMembers().dump().size(), 1000u);
}

TEST(Lobby, TheHostGathersAPartyAndSetsOut) {
    Harness game;
    Value set = Value::object({{"stamina", 99}, {"name", "主"}});
    ASSERT_TRUE(game.play("mode_adventure", {.heroes = {10002}, .flags = "[multi1st]", .set = set}, quest));
    for (const char* step : {"しなやかな水曜", "初級", "start_multi"})
        ASSERT_TRUE(game.tapOnceThere(step));
    ASSERT_TRUE(game.untilView("mode_set_party"));
    ASSERT_TRUE(game.untilText("空き") || game.untilText("frameinfo2"));
    std::string number = game.server().order(Value::object({{"order", "room"}}))["open"].text("");

    Member guest(game, 1), late(game, 2);
    auto join = [&](Member& who) {
        Value reply = who.device.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number);
        // If the number finds no room, as may happen once the party is fixed, the guest's room
        // serves instead, so that the latecomer can still knock there and be sent away.
        who.enter(reply["roomid"].text(guest.room));
        game.frames(20);
        who.join();
        game.frames(20);
    };
    join(guest);
    EXPECT_EQ(guest.last("updateRoomMaster")["players"][1]["mid"].whole(), guest.account());
    // In another's name, or for another: dropped.
    guest.say(Value::object({{"type", "join"}, {"to", "host"}, {"mid", 99999}, {"name", "x"}}));
    game.frames(20);
    EXPECT_EQ(guest.last("updateRoomMaster")["players"].size(), 2u);

    game.tap("startA");
    EXPECT_TRUE(game.untilText("出撃キャラを選択してください", 60));
    game.frames(150);
    // What another one does meanwhile takes no button from under the finger.
    guest.join();
    game.hold(35, 315, 400);
    ASSERT_TRUE(game.untilText("キャラ変更"));
    game.frames(30);
    // A long hold on a hero shows his details without choosing him; the short tap on the same
    // place below chooses.
    game.hold(51, 124, 1000);
    EXPECT_TRUE(game.untilText("最大HP：")) << "who is held tells about himself";
    game.frames(30);
    game.tap("batu");
    game.frames(30);
    game.tapAt(51, 124);
    ASSERT_TRUE(game.tapOnceThere("charaselectB", "startA"));
    EXPECT_TRUE(game.untilText("準備完了できていないメンバーがいます", 60));
    guest.choose(10001);
    guest.getReady();
    game.frames(150);

    // The first startA now asks whether to fix the party, and the guest hears QuestStartStay. The
    // second, after the latecomer was turned away, asks whether to set out.
    game.tap("startA");
    ASSERT_TRUE(game.tapOnceThere("残りの出撃キャラ", "button_yes"));
    ASSERT_TRUE(game.untilText("hozyu"));
    EXPECT_TRUE(guest.last("QuestStartStay").isObject());
    join(late);
    EXPECT_EQ(late.last("kick")["to"].whole(), late.account()) << "the party is fixed";
    game.frames(60);
    game.tap("startA");
    ASSERT_TRUE(game.tapOnceThere("このメンバーで出発しますか?", "button_yes"));
    EXPECT_TRUE(game.untilView("mode_battle"));
}

TEST(Lobby, AGuestComesInPicksAHeroAndIsReady) {
    Harness game;
    ASSERT_TRUE(game.play("mode_home", {.heroes = {10002}, .set = Value::object({{"stamina", 99}})}));
    Member host(game, 1);
    host.makeRoom();
    game.frames(10);
    std::string number = host.foundParty();
    ASSERT_EQ(number.size(), 4u);
    // Plays the leader's part and must be in place before the game joins. A newcomer is admitted
    // first, then entered at the server with hero 0, as he has chosen none, and only then told to
    // all.
    host.onMessage = [&](const Value& message) {
        if (message["type"].text("") == "standby") host.say(host.party->tellMembers());
        if (message["type"].text("") != "join") return;
        host.party->admit(message["mid"].whole(), message["name"].text(""));
        host.ask("t@enter&mid@MID&player1@MID&chara1@10001&player2@" + message["mid"].text("") + "&chara2@0");
        host.say(host.party->tellMembers());
    };

    // An ASSERT that fails inside a helper leaves only that helper; this wrapper ends the test as
    // well.
    ASSERT_NO_FATAL_FAILURE(enterParty(game, number));
    game.frames(60);
    ASSERT_TRUE(game.untilText("キャラ\n選択中"));
    game.tap("startB");
    EXPECT_TRUE(game.untilText("キャラクターが選択されていません", 60));

    game.frames(120);
    game.tap("charaselectA");
    ASSERT_TRUE(game.untilText("キャラ変更"));
    game.frames(30);
    game.tapAt(51, 124);
    // Waits for what the leader hears, not for what the screen shows, so the choice has really
    // gone out.
    ASSERT_TRUE(game.until([&] { return host.last("change").has("value"); }));
    ASSERT_TRUE(game.tapOnceThere("charaselectB", "startB"));
    ASSERT_TRUE(game.until([&] { return host.last("standby")["value"].text("") == "ok"; }));

    // A leader who could not set out releases whoever waits for him.
    host.say(Value::object({{"type", "QuestStartWait"}, {"mid", host.account()}}));
    ASSERT_TRUE(game.untilText("出発準備中です"));
    Value open = host.party->tellMembers();
    // The list with isOpen set is what tells the waiting guest that the departure is off.
    open.set("isOpen", true);
    host.say(open);
    game.frames(10);
    EXPECT_FALSE(game.sees("出発準備中です"));
    game.frames(60);
    game.tap("home");
    ASSERT_TRUE(game.untilText("パーティから退出します", 60));
    game.frames(30);
    game.tap("button_no");
    game.frames(30);
    EXPECT_EQ(game.get("BUTTONCASE").text(""), "multi") << "he has stayed";

    // Nobody but the leader ends a party, whatever he says of himself.
    Member stranger(game, 2);
    // The stranger is in the room but was not admitted to the party. He writes the leader's number
    // into his message, so the game must go by the true sender; only when the leader's own
    // connection ends does the party end.
    stranger.enter(host.room);
    game.frames(10);
    stranger.say(Value::object({{"roomDelete", 1}, {"mid", host.account()}}));
    stranger.say(Value::object({{"type", "kick"}, {"to", game.get("AID")}}));
    game.frames(60);
    EXPECT_FALSE(game.sees("パーティが解散されました"));
    host.service.disconnect();
    EXPECT_TRUE(game.untilText("パーティが解散されました", 100));
    game.tap("button_yes");
    EXPECT_TRUE(game.untilView("mode_multi"));
}

TEST(Lobby, WhoLooksAwayOverAQuestionHearsThatHeIsOut) {
    Harness game;
    ASSERT_TRUE(game.play("mode_home", {.heroes = {10002}, .set = Value::object({{"stamina", 99}})}));
    Member host(game, 1);
    host.makeRoom();
    game.frames(10);
    host.onMessage = [&](const Value& message) {
        if (message["type"].text("") != "join") return;
        host.party->admit(message["mid"].whole(), "友");
        host.say(host.party->tellMembers());
    };
    std::string number = host.foundParty();
    ASSERT_NO_FATAL_FAILURE(enterParty(game, number));
    ASSERT_TRUE(game.tapOnceThere("charaselectA", "bt_exitB"));
    ASSERT_TRUE(game.untilText("パーティから退出します", 60));
    // The connection is lost while the question about leaving is open, and the news must still
    // come through. Its button leads to mode_adventure, not to mode_multi as after a party that
    // was dissolved.
    game.suspend(5);
    EXPECT_TRUE(game.untilText("接続が切れました。", 60));
    game.frames(30);
    game.tap("button_yes");
    EXPECT_TRUE(game.untilView("mode_adventure"));
}

TEST(Lobby, ALeaderWhoWasAwayForLongComesToTheTitle) {
    Harness game;
    ASSERT_TRUE(
        game.play("mode_adventure", {.flags = "[multi1st]", .set = Value::object({{"stamina", 99}})}, quest));
    for (const char* step : {"しなやかな水曜", "初級", "start_multi"})
        ASSERT_TRUE(game.tapOnceThere(step));
    ASSERT_TRUE(game.untilText("charaselectA"));
    // As the service does after three silent minutes.
    game.server().rooms().answer(game.get("AID").whole(),
                                 Value::object({{"do", "leave"}, {"id", getRoomLink().getRoomID()}}));
    // The leader was taken out of the room just before, so he returns to a party that no longer
    // has him, without the test waiting for minutes.
    game.suspend(3000);
    game.frames(60);
    EXPECT_TRUE(game.sees("長時間操作が無かったため"));
}
