// Special quests, from the list to the shop of a festival.
#include "localserver/room_keeper.h"
#include "tests/localserver/device.h"

namespace {

// Plays the client's part against a running local server: each request is a line of name@value
// pairs, and each test reads the fields of the parsed answer. Time belongs to the fixture. The
// server's clock reads now_, so goTo and win decide which quest is open, how long a key still
// holds and how long a fight took. A fight is a pair of requests, start and then clear, and the
// clear carries a report made from the start's answer. The room tests add a second device and go
// through multi.php, where the host must create the room and begin the fight before a guest can
// follow.
class OrdealTest : public ServerTest {
protected:
    OrdealTest() {
        set("story", 10000);
        set("lv", 20);
        // Quests of type 1 follow the weekday, so every test begins on a Monday, when number 1 is
        // open.
        goTo(monday);
    }
    // Appends mode@solo, which makes the server answer as if the player sat in no room. Starts and
    // clears go through player.ask instead, without it.
    Value ask(const std::string& request) { return player.ask("ordeal.php", request + "&mode@solo"); }
    void goTo(std::int64_t time) {
        now_ = time;
        // The closure reads now_ at each call, so later changes of now_ alone, as in win, move the
        // server's time too.
        server->setClock([this] { return now_; });
    }
    // Finds a quest by its number, since the order of a list changes with what is open. Without a
    // match the result is an empty Value, on which has() is false and text("") is empty.
    Value rowOf(const char* tab, int no) {
        Value list = ask("t@check&mid@MID")[tab];
        for (const Value& row : list.items())
            if (row["no"].whole() == no) return row;
        return {};
    }
    // Fights one quest from start to clear and returns the answer to the clear. The id is
    // type.number.difficulty, so "1.7.1" is the seventh weekday quest at its first difficulty.
    // Stamina is filled up first, so that many wins in a row do not fail for want of it.
    Value win(const std::string& id) {
        set("stamina", 100);
        Value begun = player.ask("ordeal.php", "t@start&mid@MID&cid@" + id);
        // The clear has to come a fight's length after the start, so the clock moves between the
        // two requests.
        now_ += secondsOfFight;
        return player.ask("ordeal.php", "t@clear&mid@MID&cid@" + id + report(begun) + "&mnos@10001");
    }

    // At the room service, where the player takes his seat.
    std::string openRoom() {
        auto inService = [&](const char* wish, const std::string& id = "") {
            return server->rooms()
                .answer(player.account, Value::object({{"do", wish}, {"id", id}}))["room"]["id"]
                .text("");
        };
        // The inner call runs first: the id that "create" returns is the one that "join" is given.
        return inService("join", inService("create"));
    }

    static constexpr std::int64_t day = 24 * 3600, monday = 1704034800;  // midnight in Japan, 1 January 2024

private:
    std::int64_t now_ = monday;
};

}  // namespace

TEST_F(OrdealTest, EachDayHasItsQuest) {
    for (int today = 1; today <= 7; today++) {
        // Five seconds past midnight, so the time left is 86400 - 5 = 86395 and not a round day.
        goTo(monday + (today - 1) * day + 5);
        Value list = ask("t@check&mid@MID")["stage1"];
        ASSERT_EQ(list.size(), 7u);
        EXPECT_EQ(list[0]["no"].whole(), today) << "what is open comes first";
        EXPECT_EQ(list[0]["last"].whole(), day - 5);
        EXPECT_EQ(list[1]["open"].whole(), 0);
        // Sunday wraps round to Monday: 7 % 7 + 1 = 1.
        int tomorrow = today % 7 + 1;
        // For a closed quest the same field counts down to its opening. Tomorrow's begins when
        // today's ends, hence the same number.
        EXPECT_EQ(rowOf("stage1", tomorrow)["last"].whole(), day - 5) << "until it opens";
        EXPECT_EQ(ask("t@open&mid@MID&type@1&no@" + std::to_string(tomorrow))["result"].text(""), "error");
    }
    // The loop has left the clock on Sunday, so number 1 is closed and number 7 is open from here
    // on.
    EXPECT_EQ(ask("t@prepare&mid@MID&type@1&no@1&diff@1")["result"].text(""), "error") << "it is Sunday";
    EXPECT_EQ(ask("t@prepare&mid@MID&type@1&no@7&diff@4")["drop"].size(), 4u);
    EXPECT_EQ(win("1.7.1")["result"].text(""), "OK");
    EXPECT_EQ(ask("t@info&mid@MID&type@1&no@7")["stage"][0]["star"].whole(), 3);
}

TEST_F(OrdealTest, AKeyOpensARoomForAnHour) {
    EXPECT_TRUE(rowOf("stage3", 1).has("messe")) << "no key";
    server->order(Value::parse(R"({"order":"give","no":29030001,"qty":1})"));
    // In this list 2 means that a key is at hand but not yet used, and 1 that the room stands
    // open.
    EXPECT_EQ(rowOf("stage3", 1)["open"].whole(), 2);
    // The key is spent although the answer gets lost. The repeated request must report that
    // success and not fail because no key is left.
    loseNextAnswer();
    ask("t@open&mid@MID&type@3&no@1");
    EXPECT_EQ(Value::parse(player.sendAgain())["result"].text(""), "OK");
    EXPECT_EQ(rowOf("stage3", 1)["open"].whole(), 1);
    EXPECT_EQ(ask("t@open&mid@MID&type@3&no@2")["result"].text(""), "error") << "one key, one room";
    // With a second key the other rooms can be opened too, so this shows that the open one is
    // sorted above them.
    server->order(Value::parse(R"({"order":"give","no":29030001,"qty":1})"));
    EXPECT_EQ(ask("t@check&mid@MID")["stage3"][0]["no"].whole(), 1)
        << "it stands above those that want a key";
    EXPECT_EQ(ask("t@info&mid@MID&type@3&no@1")["last"].whole(), 3600);
    // Exactly at the end of the hour nothing is left; the last second belongs to the time before.
    // The second key is still unspent, and yet the start is refused, so a start does not use a key
    // by itself.
    goTo(monday + 3600);
    EXPECT_EQ(ask("t@info&mid@MID&type@3&no@1")["last"].whole(), 0);
    EXPECT_EQ(player.ask("ordeal.php", "t@start&mid@MID&cid@3.1.1")["result"].text(""), "error");
}

TEST_F(OrdealTest, FestivalsPayInPointsOfTheirOwn) {
    Value festivals = ask("t@check&mid@MID")["stage2"];
    ASSERT_EQ(festivals.size(), 1u);
    std::string no = festivals[0]["no"].text(""), shop = "&ordtype@2&ordno@" + no;
    EXPECT_EQ(win("2." + no + ".4")["result"].text(""), "OK");
    int points = ask("t@info&mid@MID&type@2&no@" + no)["evPoint"].whole();
    EXPECT_EQ(points, 60);
    // Nine more wins after the first: 10 * 60 = 600 points, which the shop shows below.
    for (int i = 0; i < 9; i++)
        win("2." + no + ".4");

    Value page = player.ask("store_ordeal.php", "t@check&mid@MID" + shop);
    EXPECT_EQ(page["point"].whole(), 600);
    EXPECT_EQ(page["tab"]["1"]["key"].text(""), "ordeal_2_" + no);
    const Value& product = page["list"][0];
    // Number and quantity are sent back just as the page gave them.
    std::string buy = "t@buy&mid@MID&no@" + product["no"].text("") + "&q@" + product["qty"].text("");
    EXPECT_EQ(player.ask("store_ordeal.php", buy + shop)["result"].text(""), "OK");
    EXPECT_EQ(player.ask("store_ordeal.php", buy + shop)["info"].text(""), "already");
    EXPECT_EQ(player.ask("store_ordeal.php", buy + "&ordtype@02&ordno@0" + no)["info"].text(""), "already")
        << "the same shop, whatever the spelling";
    // Three requests to buy have been sent, but the price is taken off once.
    EXPECT_EQ(player.ask("store_ordeal.php", "t@check&mid@MID" + shop)["point"].whole(),
              600 - product["point"].whole());
    EXPECT_EQ(player.ask("store_ordeal.php", "t@check&mid@MID&ordtype@1&ordno@1")["result"].text(""),
              "error");
    goTo(monday + 7 * day);
    EXPECT_NE(ask("t@check&mid@MID")["stage2"][0]["no"].text(""), no) << "the next week has another";
}

TEST_F(OrdealTest, WhoHasMetABossMayMeetHimAgain) {
    EXPECT_EQ(rowOf("stage4", 1)["view"].text(""), "open");
    EXPECT_TRUE(ask("t@openCheck&mid@MID&type@4&no@1").has("messe"));
    set("notes", Value::parse(R"({"stages":{"103":3}})"));
    // The recorded stage 103 is what opens this row; no key and no openCheck are needed.
    EXPECT_EQ(rowOf("stage4", 1)["open"].whole(), 1);
    EXPECT_EQ(win("4.1.2")["result"].text(""), "OK");
}

TEST_F(OrdealTest, OnlyAQuestThatWasOpenHasEnded) {
    // Returns the message of the refusal, or an empty text when the answer has none. The two
    // EXPECT_NE below therefore accept any answer except the one about an ended quest.
    auto refusal = [&](const char* quest) {
        return ask("t@prepare&mid@MID&diff@1" + std::string(quest))["messe"].text("");
    };
    const std::string ended = "クエストは終了しました";
    EXPECT_EQ(refusal("&type@1&no@2"), ended);
    // A guest may come to them in a party.
    EXPECT_NE(refusal("&type@3&no@1"), ended);
    EXPECT_NE(refusal("&type@4&no@1"), ended);
}

TEST_F(OrdealTest, MemoriesRaiseARank) {
    // Fifteen are enough for rank 2, which uses 10. The 5 that remain fall short of the twenty for
    // the next rank, so the second win raises nothing.
    server->order(Value::parse(R"({"order":"give","no":70001,"qty":15})"));
    int before = player.ask("localdbgetfunc.php", "t@getHeros&mid@MID")[0]["power"].whole();
    Value raised = win("1.1.1")["heroRankUp"];
    EXPECT_EQ(raised["rank"].whole(), 2);
    EXPECT_EQ(raised["useInfo"].whole(), 10);
    EXPECT_GT(raised["apower"].whole(), before);
    EXPECT_FALSE(win("1.1.1").has("heroRankUp")) << "the next rank needs twenty";
}

TEST_F(OrdealTest, ItemsSayWhereTheyCanBeFound) {
    Value places = player.ask("inventory.php", "t@checkDropEx&mid@MID&no@10030002")["list"];
    ASSERT_GT(places.size(), 0u);
    EXPECT_EQ(places[0]["cate"].text(""), "ordeal");
    // The clock stands on Monday, so the place is listed but closed, and its message has to say
    // something.
    EXPECT_EQ(places[0]["open"].whole(), 0) << "spears have their day on Tuesday";
    EXPECT_FALSE(places[0]["messe"].text("").empty());
}

TEST_F(OrdealTest, ARoomFightsOneFightTogether) {
    RemoteDevice guest(server, "000000000002-1700000000");
    guest.login();
    std::string room = openRoom();
    // Hides the fixture's ask: this one works for either device, adds the room and leaves out
    // mode@solo.
    auto ask = [&](RemoteDevice& who, const std::string& request) {
        return who.ask("multi.php", request + "&roomid@" + room);
    };
    std::string number =
        ask(player, "t@createRoom&mid@MID&stageType@1&campno@1&diff@1&open@1")["open"].text("");
    ASSERT_EQ(number.size(), 4u);
    // Room numbers have four digits, so one with five can match no room.
    EXPECT_EQ(guest.ask("multi.php", "t@getRoomNo&mid@MID&open@99999")["shutOut"].text(""), "none");
    EXPECT_EQ(guest.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number)["roomid"].text(""), room);
    EXPECT_EQ(player.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number)["shutOut"].text(""), "none")
        << "a host who was cut off would wait for himself";
    // The host's list gives the guest hero 0, meaning that it knows of no choice yet. The checks
    // below send this same list again to see whether it wipes out what the guest has chosen.
    std::string members = "&player1@MID&chara1@-1&player2@" + std::to_string(guest.account) + "&chara2@0";
    EXPECT_EQ(ask(guest, "t@enter&mid@MID" + members)["result"].text(""), "error")
        << "only the host says who is there";
    EXPECT_TRUE(ask(guest, "t@setChara&mid@MID&chara@10001").has("get"))
        << "before the host's list names him";
    EXPECT_EQ(ask(player, "t@enter&mid@MID" + members)["get"]["chara2"].whole(), 10001) << "an older list";
    // A list without the guest drops him from the room; the next one names him again, still with
    // hero 0. His choice of 10001 must outlast both.
    ask(player, "t@enter&mid@MID&player1@MID&chara1@-1");
    ask(player, "t@enter&mid@MID" + members);
    EXPECT_EQ(guest.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number)["roomid"].text(""), room);
    EXPECT_EQ(ask(guest, "t@get&mid@MID")["get"]["chara2"].whole(), 10001) << "he was cut off and came back";
    ask(player, "t@setChara&mid@MID&chara@10001");
    EXPECT_TRUE(ask(player, "t@lockRoom&mid@MID").has("roomid"));
    EXPECT_EQ(ask(player, "t@queststart&mid@MID")["difficulty"].whole(), 1);

    std::string start = "t@start&mid@MID&cid@1.1.1&multi@true&type@1&no@1.1.1&diff@1";
    // A guest joins the fight that the host has begun, so until then there is nothing to hand him.
    EXPECT_EQ(guest.ask("ordeal.php", start + "&cliant@MID")["result"].text(""), "error")
        << "before the host";
    Value fight = player.ask("ordeal.php", start);
    EXPECT_EQ(ask(player, "t@battlestart&mid@MID")["result"].text(""), "tmpDatasOK");
    // The whole answer is compared: both players must get the very same fight, or the report made
    // from it would not suit both.
    EXPECT_EQ(guest.ask("ordeal.php", start + "&cliant@MID"), fight);
    // The clock has stood at monday until now, so this is exactly one fight's length after the
    // start.
    goTo(monday + secondsOfFight);
    std::string clear = "t@clear&mid@MID&cid@1.1.1" + report(fight) + "&multi@1";
    EXPECT_TRUE(guest.ask("ordeal.php", clear + "&cliant@1&mnos@10001*10001*0*0*0")["herolv"].has("10001"));
    EXPECT_EQ(player.ask("ordeal.php", clear + "&mnos@10001*10001*0*0*0")["result"].text(""), "OK");
    player.ask("multi.php", "t@roomOutDelete&mid@MID");
    EXPECT_EQ(ask(guest, "t@get&mid@MID")["result"].text(""), "error") << "gone with its host";
}

TEST_F(OrdealTest, GuestsOfARoomReadItsRule) {
    // Four days after Monday is Friday, the day of quest 5.
    goTo(monday + 4 * day);
    RemoteDevice guest(server, "000000000002-1700000000");
    guest.login();
    std::string number =
        player
            .ask("multi.php",
                 "t@createRoom&mid@MID&stageType@1&campno@5&diff@4&open@1&roomid@" + openRoom())["open"]
            .text("");
    std::string look = "t@prepare&mid@MID&type@1&no@5&diff@4";
    // Asked before the guest enters, so the rule stands in full at the end of the info. The \\n is
    // a backslash and an n within the text, not a line break.
    Value quest = guest.ask("ordeal.php", look);
    std::string plain = quest["name"].text("");
    EXPECT_TRUE(quest["info"].text("").ends_with("\\nおかえしに弱い。ほかはとても硬い。"));
    guest.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number);
    // Inside the room the name itself carries the rule, but only its first sentence.
    EXPECT_EQ(guest.ask("ordeal.php", look)["name"].text(""), plain + "：おかえしに弱い")
        << "the rest has no room";
    // He is still in the room here; mode@solo alone brings back the plain name.
    EXPECT_EQ(guest.ask("ordeal.php", look + "&mode@solo")["name"].text(""), plain);
}

TEST_F(OrdealTest, ARoomPaysNobodyMoreThanHisFight) {
    RemoteDevice guest(server, "000000000002-1700000000");
    guest.login();
    std::string room = "&roomid@" + openRoom(), self = "@" + std::to_string(player.account);
    std::string number =
        player.ask("multi.php", "t@createRoom&mid@MID&stageType@1&campno@1&diff@1&open@1" + room)["open"]
            .text("");
    guest.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number);
    // One hero in two places, one whom nobody has, and no number at all.
    Value members = player.ask("multi.php", "t@enter&mid@MID" + room + "&player1" + self +
                                                "&chara1@10001&player2" + self + "&chara2@10001&player3" +
                                                self + "&chara3@10011&player4" + self + "&chara4@x");
    // The list accepts a hero whom the player does not own. What matters is that the clear below
    // pays nothing for him.
    EXPECT_EQ(members["get"]["chara3"].whole(), 10011);

    std::string start = "t@start&mid@MID&multi@true&type@1&no@1.1.1&diff@1&cid@";
    Value fight = player.ask("ordeal.php", start + "1.1.1");
    // The id asks for difficulty 4, while the room was made for difficulty 1.
    EXPECT_EQ(guest.ask("ordeal.php", start + "1.1.4&cliant@MID")["result"].text(""), "error")
        << "the room's easy waves at a hard one's price";
    EXPECT_EQ(guest.ask("ordeal.php", start + "1.1.1&cliant@MID"), fight);
    goTo(monday + secondsOfFight);
    // A win without the room gives the measure of what one fight pays.
    Value alone = win("1.1.1");
    fight = player.ask("ordeal.php", start + "1.1.1");
    // That win ended at monday + 2 * secondsOfFight, and the room's fight began at that moment, so
    // it too has lasted one fight's length.
    goTo(monday + 3 * secondsOfFight);
    Value paid =
        player.ask("ordeal.php", "t@clear&mid@MID&cid@1.1.1" + report(fight) + "&multi@1&mnos@10001");
    EXPECT_EQ(paid["herolv"].size(), 1u);
    // Hero 10001 stood in two places, but his gear earns the same as in the fight alone, not
    // double.
    EXPECT_EQ(paid["equiplv"]["10001"][0]["getexp"], alone["equiplv"]["10001"][0]["getexp"]);
    EXPECT_EQ(player.ask("localdbgetfunc.php", "t@getHeros&mid@MID").size(), 1u);
}
