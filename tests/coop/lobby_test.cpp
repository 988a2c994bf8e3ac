#include "coop/lobby_members.h"
#include "tests/coop/member.h"

namespace {

const Value quest = Value::object({{"phase", 30}, {"multi", true}});

std::string partyNumber(Member& host) {
    return host.ask("t@createRoom&mid@MID&stageType@1&campno@3&diff@1&open@1")["open"].text("");
}

}  // namespace

TEST(LobbyMembers, WhatKeepsTheHostFromSettingOut) {
    LobbyMember host = {12, 10001}, guest = {57, 10002, "ok"}, late = {58, 0};
    struct Case {
        LobbyMembers members;
        int least;
        bool isLocked;
        Departure expected;
    };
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
    EXPECT_EQ(readMembers(Value::parse("[{},{},{},{},{},{},{}]")).size(), mostMembers);
}

TEST(Lobby, TheHostGathersAPartyAndSetsOut) {
    Harness game;
    Value set = Value::object({{"stamina", 99}, {"name", "主"}});
    ASSERT_TRUE(game.play("mode_adventure", {.heroes = {10002}, .flags = "[multi1st]", .set = set}, quest));
    for (const char* step : {"しなやかな水曜", "初級", "start_multi"}) {
        ASSERT_TRUE(game.untilText(step)) << step;
        game.frames(30);
        game.tap(step);
    }
    ASSERT_TRUE(game.untilView("mode_set_party"));
    ASSERT_TRUE(game.untilText("空き") || game.untilText("frameinfo2"));
    std::string number = game.server().order(Value::object({{"order", "room"}}))["open"].text("");

    Member guest(game, 1), late(game, 2);
    auto join = [&](Member& who) {
        Value reply = who.device.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number);
        who.enter(reply["roomid"].text(guest.room));
        game.frames(20);
        who.say(Value::object({{"type", "join"}, {"to", "host"}, {"mid", who.account()}, {"name", "友"}}));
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
    guest.say(Value::object({{"type", "join"}, {"to", "host"}, {"mid", guest.account()}, {"name", "友"}}));
    game.hold(35, 315, 400);
    ASSERT_TRUE(game.untilText("キャラ変更"));
    game.frames(30);
    game.tapAt(51, 124);
    ASSERT_TRUE(game.untilText("charaselectB"));
    game.frames(60);
    game.tap("startA");
    EXPECT_TRUE(game.untilText("準備完了できていないメンバーがいます", 60));
    guest.ask("t@setChara&mid@MID&chara@10001");
    Value change = guest.ask("t@get&mid@MID")["get"];
    guest.say(Value::object({{"type", "change"}, {"value", toValue(membersOfRoom(change)).dump()}}));
    guest.say(
        Value::object({{"type", "standby"}, {"to", "host"}, {"mid", guest.account()}, {"value", "ok"}}));
    game.frames(150);

    game.tap("startA");
    ASSERT_TRUE(game.untilText("残りの出撃キャラ"));
    game.frames(30);
    game.tap("button_yes");
    ASSERT_TRUE(game.untilText("hozyu"));
    EXPECT_TRUE(guest.last("QuestStartStay").isObject());
    join(late);
    EXPECT_EQ(late.last("kick")["to"].whole(), late.account()) << "the party is fixed";
    game.frames(60);
    game.tap("startA");
    ASSERT_TRUE(game.untilText("このメンバーで出発しますか?"));
    game.frames(30);
    game.tap("button_yes");
    EXPECT_TRUE(game.untilView("mode_battle"));
}

TEST(Lobby, AGuestComesInPicksAHeroAndIsReady) {
    Harness game;
    ASSERT_TRUE(game.play("mode_home", {.heroes = {10002}, .set = Value::object({{"stamina", 99}})}));
    Member host(game, 1);
    host.makeRoom();
    game.frames(10);
    std::string number = partyNumber(host);
    ASSERT_EQ(number.size(), 4u);
    host.onMessage = [&](const Value& message) {
        if (message["type"].text("") != "join") return;
        Value members = toValue({{host.account(), 10001}, {message["mid"].whole(), 0}});
        host.ask("t@enter&mid@MID&player1@MID&chara1@10001&player2@" + message["mid"].text("") + "&chara2@0");
        host.say(
            Value::object({{"type", "updateRoomMaster"}, {"mid", host.account()}, {"players", members}}));
    };

    ASSERT_TRUE(game.open("mode_multi"));
    game.frames(30);
    for (char digit : number)
        ASSERT_TRUE(game.tap(std::string(1, digit)));
    game.tap("entryto");
    ASSERT_TRUE(game.untilView("mode_set_party"));
    game.frames(60);
    ASSERT_TRUE(game.untilText("キャラ\n選択中"));
    game.tap("startB");
    EXPECT_TRUE(game.untilText("キャラクターが選択されていません", 60));

    game.frames(120);
    game.tap("charaselectA");
    ASSERT_TRUE(game.untilText("キャラ変更"));
    game.frames(30);
    game.tapAt(51, 124);
    ASSERT_TRUE(game.until([&] { return host.last("change").has("value"); }));
    EXPECT_TRUE(game.untilText("charaselectB"));
    game.frames(60);
    game.tap("startB");
    ASSERT_TRUE(game.until([&] { return host.last("standby")["value"].text("") == "ok"; }));

    // Nobody but the leader ends a party, whatever he says of himself.
    Member stranger(game, 2);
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
