// Whatever a client may send: the server neither breaks nor gives away what isn't the sender's.
#include "localserver/room_keeper.h"
#include "localserver/scripts.h"
#include "tests/faults.h"
#include "tests/localserver/device.h"

#include <random>

namespace {

// Sends requests that are random, damaged, changed or out of order, and checks the replies and the
// records behind them. The random test takes the command names from allScripts, has anyRequest
// hang parameters on them and passes the result to sendAndPreview, while a second player, victim,
// must keep what he has. The random choices are drawn from random_, so the seed and the order of
// the draws decide what is sent. The other tests send fixed requests in a chosen order and look at
// single rules.
class MaliceTest : public ServerTest {
protected:
    MaliceTest() {
        server->setClock([] { return 1700000000; });
        victim.login();
        // The id takes the place of ROOM in anyRequest, so some random requests name a room that
        // exists.
        room_ = inService(Value::object({{"do", "create"}}));
        inService(Value::object({{"do", "join"}, {"id", room_}}));
        for (RemoteDevice* each : {&player, &victim}) {
            // Both players get plenty, since a command could otherwise stop at its price before it
            // did any work.
            server->order(
                Value::parse(R"({"order":"player","mid":)" + std::to_string(each->account) +
                             R"(,"set":{"money":1000000,"gem":50000,"story":10000,"equipMax":200}})"));
            for (const char* item : {"10001", "1010001", "2010001", "24010001", "26010001", "27010001",
                                     "29010001", "29020001", "25010001", "10010001"})
                server->order(Value::parse(R"({"order":"give","qty":500,"mid":)" +
                                           std::to_string(each->account) + R"(,"no":)" + item + "}"));
        }
    }

    // Gives 0 to end - 1. The end must be above 0, or the remainder is a division by zero.
    int below(int end) { return int(random_() % unsigned(end)); }
    std::string oneOf(std::string_view words) {
        std::vector<std::string> all = split(words, ' ');
        return all[std::size_t(below(int(all.size())))];
    }

    std::string anyValue() {
        // One value in ten is a single byte repeated a thousand times. The literal has seven
        // characters of its own, a NUL among them, so below(7) reaches them all but not the NUL
        // that closes it.
        if (!below(10)) return std::string(1000, "[9\0\x80\xff*-"[below(7)]);
        // Among these are the largest int, the number just past it and one too long for 64 bits.
        return oneOf(
            " 0 -1 2147483647 2147483648 99999999999999999999 1.5 1e9 nan **-* - [[[[ null {} %00%ff '\"`;-- "
            "{\"20001\":-5,\"lv\":[]} 0*24010001*-2-0*24010001*99999");
    }

    // A request that could be meant, with values of which most fit.
    std::string anyRequest(const std::string& command) {
        // Each line is a parameter and the values to draw from, parted by single spaces, so no
        // value may contain a space. A value written twice comes up twice as often: roomid gets
        // ROOM in two draws of three.
        constexpr std::string_view fitting = R"(eqid 1 3 4
equip 1 3 4
equipid 1 3 4
cid 21 31 41 101 201 301 401 1.1.1 900005 1
eid 900005 900010 2 1
enemyMid 900005 2
map 1 2
pt 10001 10001,10002
pt1 10001-0-0 10001-50-100
en1 20501-0-0 10001-0-0
diff 1 4
ordtype 2 1
ordno 1 2
roomid ROOM ROOM R1
open 1 0123
player1 1 2
player2 2 900005
chara 10001 10002
chara1 -1 10001
index 1 4 5
winlose 1 2
lid 1 2
multi 1 true
inviteId ABCDEF
code PELLYN
viplv 1 15
p check buy once
no 10001 20 d01 24010003 26010001
emid 2 1 7
cno 10001 10002 20001 1 101
data 10001-2010001 10001,10001 1-10001*2-10001
type 1 2 3 campaign eq item
char 10001 10002
use 26010001*3 27010001*2-24010001*1 26010001*1-26010001*1
story 1000 10000
sno 1 2 3
slot 1 2 6
searchid 2 1
qty 1 2 9999
q 1 3 10
pid 1 2
other 2 1
makeno 10010002 10010001
item 24010001 24010002
inappid 1 6
id 1 2
heroNO 10001
gid 1 2 3
gem 20 40
eq 1 2 6
ctime 1 10
cnt 1 10
clear 1 3
merno 10001
advid 1 2
adv 1 2
pass abc123
name ヴェル BAN
must 1
list 0*24010001*2 3*10001*1-3*10001*1 1*10001*1
edata null {"20001":99999,"20002":1}
idata null {"24010001":99999}
epara {"lv":2147483647,"rank":-2147483648,"color":1e300} {"lv":5}
flags kingdom1st)";
        std::string request = command + "&mid@" + (below(20) ? "MID" : anyValue());
        for (const std::string& line : split(fitting, '\n')) {
            std::size_t space = line.find(' ');
            // Four values in five come from the line, the fifth from anyValue. From "gid 1 2 3"
            // may come "&gid@2". The value is drawn even if the parameter is then left out, which
            // happens to one in eight.
            std::string value = below(5) ? oneOf(std::string_view(line).substr(space + 1)) : anyValue();
            if (value == "ROOM") value = room_;
            if (below(8)) request += "&" + line.substr(0, space) + "@" + value;
        }
        return request;
    }

    // Cut off somewhere, or with a wrong byte.
    std::string damaged(std::string body) {
        // The body must not be empty, because below can't take 0. A cut keeps at most size - 1
        // bytes, so at least the last one is lost.
        std::size_t place = std::size_t(below(int(body.size())));
        if (below(2)) return body.substr(0, place);
        body[place] = char(below(256));
        return body;
    }

    // All that a player has, as he sees it.
    static std::string possessions(RemoteDevice& of) {
        Value status = of.status();
        // A difference in this member alone must not count as a change.
        status.remove("staminaTime");
        std::string all = status.dump();
        for (const char* table : {"getItems", "getEquips", "getHeros"})
            all += of.send("localdbgetfunc.php", "t@" + std::string(table) + "&mid@MID");
        return all;
    }

    // The request is first carried out and then repeated with check@1 at its end. The clock stands
    // still between the two looks at the possessions, so a difference comes from the preview and
    // not from time.
    void sendAndPreview(const std::string& script, const std::string& request) {
        pass(secondsOfFight);  // so that a report can be believed
        player.send(script, request);
        std::string before = possessions(player);
        player.send(script, request + "&check@1");
        // EXPECT_TRUE keeps a failure short; EXPECT_EQ would print both records in full.
        EXPECT_TRUE(possessions(player) == before) << "a preview changed something: " << request;
        // These bodies skip RemoteDevice::send: they are not escaped, MID stays as it is, and no
        // number of a wish is given.
        for (const std::string& path :
             {"/php/" + script, std::string("/php/dbioa.php"), std::string("/php/dbiosql.php")})
            server->answer({path, damaged(request + "=" + player.identity())});
    }

    RemoteDevice victim{server, "000000000002-1700000000"};

private:
    std::string inService(const Value& wish) {
        return server->rooms().answer(player.account, wish)["room"]["id"].text("");
    }

    std::string room_;
    std::mt19937 random_{unsigned(testing::UnitTest::GetInstance()->random_seed())};
};

}  // namespace

// Each run with --gtest_shuffle sends other requests.
TEST_F(MaliceTest, NoRequestBreaksTheServerOrTouchesAnother) {
    mayReport("no such command");
    std::string before = possessions(victim);
    for (const localserver::Script& script : localserver::allScripts())
        for (const localserver::Command& command : script.commands)
            sendAndPreview(std::string(script.file), anyRequest("t@" + std::string(command.name)));
    // Compared once after all commands, so a failure here doesn't tell which request caused it.
    EXPECT_EQ(possessions(victim), before);
}

// Each of these was worth something to a player who changes his requests.
TEST_F(MaliceTest, ChangedRequestsBringNothing) {
    auto ask = [&](const std::string& script, const std::string& request) {
        return player.ask(script, request)["result"].text("");
    };
    std::string thanks = "t@coopClear&mid@MID&emid@" + std::to_string(victim.account);
    EXPECT_EQ(ask("friend.php", thanks), "error") << "thanks for help that nobody gave";

    player.send("party.php", "proc@save&mid@MID&type@campaign&data@10001,10001,10001");
    // The same hero went in three times and is kept once.
    EXPECT_EQ(player.ask("localdbgetfunc.php", "t@getPartie&mid@MID")["campaign"].text(""), "10001");

    // The flags are emptied so that the promotion is still open. The first call fills the slot;
    // the second, for another eqid, must not, although no flagsSave came between them.
    server->order(Value::parse(R"({"order":"player","mid":1,"set":{"flags":""}})"));
    auto filled = [&](const std::string& id) {
        return player
            .ask("equipment.php", "t@seteq&mid@MID&eqid@" + id + "&eq@1&item@24010001")["equip"]["slot2no"]
            .whole();
    };
    EXPECT_GT(filled("1"), 0) << "the guided promotion";
    EXPECT_EQ(filled("3"), 0) << "only once, though the client never reports it";

    // Each flag has 38 to 40 characters, 7890 in all, so keeping every one would break the limit
    // of 5000 below.
    for (int i = 0; i < 200; i++)
        ask("tutorial.php", "t@flagsSave&mid@MID&flags@" + std::to_string(i) + std::string(37, 'x'));
    EXPECT_LT(player.status()["flags"].text("").size(), 5000u) << "flags without end";

    // A plain space, a full-width space, ten bytes that are not valid UTF-8, and markup: each must
    // be turned down with "out".
    for (const char* name : {"a b", "\u3000", "\x80\x80\x80\x80\x80\x80\x80\x80\x80\x80", "<b>"})
        EXPECT_EQ(
            player.ask("playerdata_proc.php", "t@changeName&mid@MID&name@" + std::string(name))["info"].text(
                ""),
            "out");
}

TEST_F(MaliceTest, RequestsOutOfTheirOrderFindSoundRecords) {
    // A stranger's very first request needs the party that he has just been given.
    RemoteDevice stranger(server, "000000000003-1700000000");
    std::string mine = "`oudid` LIKE '" + stranger.identity() + "'";
    // These are the steps of login without its last two requests, so that the start of the fight
    // comes before them.
    stranger.write("ids", "", "oudid=" + stranger.identity());
    stranger.account = Value::parse(stranger.read("ids", mine))["id"].whole();
    Value fight = stranger.ask("guild_cooperation.php", "t@start&mid@MID&gid@1");
    EXPECT_EQ(fight["myTeamList"][0]["mid"].whole(), stranger.account);

    // The report of one kind of battle in the form of another.
    Value open = player.ask("ordeal.php", "t@check&mid@MID")["stage1"][0];
    std::string id = "1." + open["no"].text("") + ".1";
    Value begun = player.ask("ordeal.php", "t@start&mid@MID&cid@" + id);
    ASSERT_EQ(begun["result"].text(""), "OK");
    pass(secondsOfFight);
    // The id goes in as gid where this mode reads cid. The refusal must not use up the fight, for
    // the same report in the right form is accepted next.
    EXPECT_EQ(player.ask("ordeal.php", "t@clear&mid@MID&gid@" + id + report(begun))["result"].text(""),
              "error");
    EXPECT_EQ(player.ask("ordeal.php", "t@clear&mid@MID&cid@" + id + report(begun))["result"].text(""), "OK");
}

TEST_F(MaliceTest, AFullPurseStaysFull) {
    // This is the largest int, so adding even 1 would overflow it.
    for (const char* purse : {"money", "gem", "gemfree", "crusadeCoin", "stamina"})
        set(purse, 2147483647);
    server->order(Value::parse(R"({"order":"present","mid":1,"type":"money","qty":2147483647,"count":2})"));
    server->order(Value::parse(R"({"order":"give","mid":1,"no":25010001,"qty":2147483647})"));
    player.send("present.php", "t@allget&mid@MID");
    player.send("store.php", "t@autosell&mid@MID&check@0");
    Value status = player.status();
    // A sum that wrapped around would be negative or small. A purse held at a ceiling passes, as
    // long as that is 999999999 or more.
    for (const char* purse : {"money", "gem", "crusadeCoin", "stamina"})
        EXPECT_GE(status[purse].whole(), 999999999) << purse;
}
