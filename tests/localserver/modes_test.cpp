// Every mode of the battle, asked as the battle asks.
#include "tests/localserver/device.h"

namespace {

// Plays battles of several modes through their requests to start, clear and lose. The constructor
// gives the player progress and a further hero and takes an opponent from the coopMember list. The
// method start checks the opening reply, asks for the sheet of every enemy in its waves and moves
// the clock on by the length of a fight, so a test can turn the reply into a report and send it at
// once. In the crusade tests the state on the server carries over from one request to the next, so
// their order matters.
class ModesTest : public ServerTest {
protected:
    ModesTest() {
        set("story", 10000);
        set("lv", 20);
        server->order(Value::parse(R"({"order":"hero","no":10009})"));
        opponent = player.ask("friend.php", "t@coopMember&mid@MID")["list"][0]["mid"].text("");
    }

    // A start, and the sheets of all who take part, or a failure that names the request.
    Value start(const std::string& script, const std::string& request, const std::string& sheetOf = "MID",
                const std::string& more = "") {
        std::string text = player.send(script, request);
        Value reply = Value::parse(text);
        EXPECT_EQ(reply["result"].text(""), "OK") << request << " " << text;
        EXPECT_EQ(text.find("stamina"), std::string::npos) << "means too little of it";
        EXPECT_GT(reply["timeLimit"].whole(), 0);
        // The waves are JSON written as a text inside the JSON reply, so they need a parse of
        // their own.
        Value waves = Value::parse(reply["wave"].text(""));
        EXPECT_FALSE(waves.empty()) << request;
        for (const Value& wave : waves.sequence())
            for (const Value& enemy : wave.sequence()) {
                // An enemy that names its own account is looked up there, any other under sheetOf.
                std::string owner = enemy.has("mid") ? enemy["mid"].text("") : sheetOf;
                // Numbers from 20000 up take their level, color and rank from the request: 20501
                // gets epara, 10001 doesn't.
                std::string settings =
                    enemy["no"].whole() >= 20000 ? R"(&epara@{"lv":5,"color":1,"rank":1})" : "";
                Value sheet = player.ask("heropage.php", "proc@param&mid@" + owner + settings + "&cno@" +
                                                             enemy["no"].text("") + more)["sum"];
                EXPECT_GT(sheet["maxhp"].whole(), 0) << request << " " << enemy.dump();
            }
        // Without this a clear sent right after the start would come too early to be believed.
        pass(secondsOfFight);
        return reply;
    }
    std::string result(const std::string& script, const std::string& request) {
        return player.ask(script, request)["result"].text("");
    }

    std::string opponent;
};

}  // namespace

TEST_F(ModesTest, FightsThatStandAlone) {
    for (auto [script, fight] : {std::pair("tacticstraining.php", "101"), std::pair("trial.php", "223"),
                                 std::pair("timeRift.php", "306")}) {
        set("stamina", 100);
        std::string id = "&mid@MID&cid@" + std::string(fight);
        // The qualified name is needed, because the new variable report already hides the function
        // in its own initializer.
        std::string report = ServerTest::report(start(script, "t@start" + id));
        // The refusal must leave the fight open, for the clear after it has to succeed.
        EXPECT_EQ(result(script, "t@loseEV" + id), "error") << "nobody was meant to lose";
        EXPECT_EQ(result(script, "t@clear" + id + report), "OK");
        EXPECT_EQ(result(script, "t@clear" + id + report), "error") << "paid twice";
        EXPECT_EQ(result("trial.php", "t@start&mid@MID&cid@101"), "error") << "of another mode";
    }
}

TEST_F(ModesTest, OnlyAStageOfTheMapIsOfferedOnceMore) {
    for (auto [script, fight, isOffered] :
         {std::tuple("proc_campaign.php", "21", 1), std::tuple("trial.php", "223", 0)})
        EXPECT_EQ(start(script, "t@start&mid@MID&cid@" + std::string(fight))["replayOK"].whole(), isOffered)
            << script;
}

TEST_F(ModesTest, OpponentsAndReplays) {
    for (std::string script : {"arena.php", "cave.php", "grandArena.php"}) {
        // Only the grand arena is asked for a wave, and only there a lost fight leads on to a next
        // one, "2" after wave 1.
        bool isGrand = script == "grandArena.php";
        std::string fight = "t@start&mid@MID&eid@" + opponent + (isGrand ? "&wave@1" : "");
        Value begun = start(script, fight, opponent);
        std::string id = begun["logID"].text("");
        EXPECT_EQ(begun["mid"].whole(), player.account);
        // The data is percent-encoded here and once more by send. The replay must come back with
        // both layers gone, as {"player":[1]}.
        player.send("arena_replay.php",
                    "t@set&mid@MID&id@" + id + "&data@%7B%22player%22%3A%5B1%5D%7D&type@0");
        EXPECT_EQ(result(script, "t@clear&mid@MID&cid@" + opponent + report(begun) +
                                     "&random@37,2&newRandom@%7B%221.100%22%3A%5B37%5D%7D"),
                  "OK");
        Value replay = player.ask("arena_replay.php", "t@get&mid@MID&id@" + id);
        EXPECT_EQ(replay["replayData"].text(""), R"({"player":[1]})");
        // What clear sent as newRandom comes back under this name.
        EXPECT_EQ(replay["randomDataB"].text(""), R"({"1.100":[37]})");
        EXPECT_EQ(replay["winid"].whole(), player.account);

        // The fight before is closed by its clear, so a loss needs a new start, and lose names the
        // logID of that one.
        std::string lost = start(script, fight, opponent)["logID"].text("");
        Value reply =
            player.ask(script, "t@lose&mid@MID&eid@" + opponent + "&lid@" + lost + "&random@&newRandom@[]");
        EXPECT_EQ(reply["next"].text(""), isGrand ? "2" : "");
    }
    start("mockbattle.php", "t@start&mid@MID&eid@" + opponent, opponent);
    // This reply is compared as bare text, so send is used and not ask, which would parse it.
    EXPECT_EQ(player.send("arena_replay.php", "t@share&mid@MID&bid@1"), "error3");
}

TEST_F(ModesTest, Guilds) {
    Value beast = start("guild_defense.php", "t@start&mid@MID&cid@401");
    // A report of damage alone, with no kills or chests, closes the fight. The fuller one after it
    // finds nothing open and is refused, even with more damage.
    EXPECT_EQ(result("guild_defense.php", "t@clear&mid@MID&cid@401&edata@null&idata@null&clear@1&dmg@500"),
              "OK");
    EXPECT_EQ(result("guild_defense.php", "t@clear&mid@MID&cid@401" + report(beast) + "&dmg@900"), "error");

    std::string fight = "&mid@MID&gid@5&did@1";
    Value lines = start("guild_cooperation.php", "t@start" + fight + "&teamNo@1&egid@6&eteamNo@1");
    EXPECT_GT(lines["myTeamList"].size(), 2u);
    EXPECT_EQ(
        result("guild_cooperation.php", "t@clear" + fight + "&egid@6" + report(lines) +
                                            "&line@1&type@1&winlose@1&random@&newRandom@[]&ga1@10001-1"),
        "OK");
}

// Five stages, node after node; what a fight costs stays lost.
TEST_F(ModesTest, CrusadeIsARoadWithScars) {
    auto ask = [&](const std::string& request) { return player.ask("main_crusade.php", request); };
    EXPECT_EQ(ask("t@mapcheck&mid@MID")["stage"].size(), 5u);
    EXPECT_EQ(ask("t@mapdecide&mid@MID&map@2&check@1")["result"].text(""), "error") << "locked";
    EXPECT_EQ(ask("t@mapdecide&mid@MID&map@1&check@1")["result"].text(""), "OK");
    // check@1 only asks whether the map could be chosen, so the state still shows none; check@0
    // below chooses it.
    EXPECT_EQ(ask("t@check&mid@MID")["state"]["map"].whole(), 0) << "only asked";
    ask("t@mapdecide&mid@MID&map@1&check@0");
    int coins = player.status()["crusadeCoin"].whole();

    // The six nodes are walked in order, and the type of each decides the requests: a treasure is
    // taken, anything else is fought, first lost and then won.
    for (int no = 1; no <= 6; no++) {
        Value run = ask("t@check&mid@MID"), node = run["map"][std::to_string(no)];
        EXPECT_EQ(run["state"]["no"].whole(), no);
        if (node["type"].text("") == "treasure") {
            EXPECT_GT(ask("t@treasure&mid@MID&check@0")["gold"].whole(), 0);
            // The second request must not reach past the treasure to the next node.
            EXPECT_EQ(ask("t@treasure&mid@MID&check@0")["result"].text(""), "error");
            continue;
        }
        bool isBoss = node["type"].text("") == "boss";
        // The boss goes by the fixed id 1, other opponents by the account in the node.
        std::string id = isBoss ? "1" : node["data"]["mid"].text("");
        if (!isBoss) {
            EXPECT_GT(ask("t@enemyData&mid@MID&enemyMid@" + id + "&enemyParty@1")["power"].whole(), 0);
        }
        // Both heroes stand at node 1. The reports there give 10001 as 10001-0-0, so from node 2
        // on a party with him is refused.
        EXPECT_EQ(ask("t@startcheck&mid@MID&pt@10001,10009")["result"].text(""), no == 1 ? "OK" : "error")
            << "10001 has fallen";
        Value begun = start("main_crusade.php", "t@start&mid@MID&cid@" + id, id, "&crusadeMid@MID");
        std::string ends, half, report = ServerTest::report(begun);
        Value wave = Value::parse(begun["wave"].text(""))["1"];
        for (std::size_t i = 0; i < wave.size(); i++) {
            // The enemies are counted from 1: the first, if its number is 20501, becomes
            // "&en1@20501-50-10" in half and "&en1@20501-0-0" in ends.
            std::string enemy = "&en" + std::to_string(i + 1) + "@" + wave.sequence()[i]["no"].text("");
            half += enemy + "-50-10";
            ends += enemy + "-0-0";
        }
        std::string clear = "t@clear&mid@MID&cid@" + id;
        EXPECT_EQ(
            ask(clear + "&edata@null&idata@null&clear@1&pt1@10001-0-0&pt2@10009-70-40" + half)["result"].text(
                ""),
            "OK");
        EXPECT_EQ(ask("t@check&mid@MID")["state"]["no"].whole(), no)
            << "a lost fight waits to be fought again";
        std::string sheet = "proc@param&mid@MID&cno@10009&crusadeMid@MID";
        // The 70 is the first number after 10009 in the report of the lost fight, so that report
        // was kept although the node was not won.
        EXPECT_EQ(player.ask("heropage.php", sheet)["sum"]["hp_par"].whole(), 70);
        start("main_crusade.php", "t@start&mid@MID&cid@" + id, id, "&crusadeMid@MID");
        // Now the kills and the fallen enemies are reported, which moves the road on to the next
        // no.
        EXPECT_EQ(ask(clear + report + "&pt1@10001-0-0&pt2@10009-60-100" + ends)["result"].text(""), "OK");
    }
    EXPECT_GT(player.status()["crusadeCoin"].whole(), coins);
    player.ask("home_main.php", "t@kingdom&mid@MID");
    Value choice = ask("t@mapcheck&mid@MID")["state"];
    EXPECT_EQ(choice["map"].whole(), 0);
    // Map 2 was locked at the beginning; finishing map 1 has raised bestmap to 2.
    EXPECT_EQ(choice["bestmap"].whole(), 2);
    EXPECT_TRUE(ask("t@mapdecide&mid@MID&map@1&check@1").has("messe")) << "once a day";

    ask("t@mapdecide&mid@MID&map@2&check@0");
    EXPECT_EQ(ask("t@reset&mid@MID")["result"].text(""), "OK");
    EXPECT_EQ(ask("t@reset&mid@MID")["result"].text(""), "error");
    set("gemfree", 0);
    // With gemfree at 0 the player can't pay for this reset, and the reply names what is lacking.
    EXPECT_EQ(ask("t@gemreset&mid@MID")["info"].text(""), "gem");
    EXPECT_GT(ask("t@maptrelist&mid@MID&map@2")["list"].size(), 3u);
}

TEST_F(ModesTest, ACrusadeThatEndsAfterMidnightLeavesTheNewDayItsOwn) {
    // The clock of ServerTest stands at 1704070800, and divided by 86400 that gives day 19723.
    constexpr int firstDay = 19723;  // 1 January 2024
    // The run is written straight into the notes, standing at node 6 with a treasure, so a single
    // request finishes it without a fight.
    Value run = Value::parse(R"({"map":1,"no":6,"bestmap":1,"nodes":{"6":{"type":"treasure"}},"hero":{}})");
    run.set("day", firstDay);
    set("notes", Value::object({{"crusade", run}}));
    pass(24 * 3600);
    EXPECT_EQ(result("main_crusade.php", "t@treasure&mid@MID&check@0"), "OK");
    player.ask("home_main.php", "t@kingdom&mid@MID");
    // The finished run belongs to day 19723. If it were counted for the day on which it ended,
    // 19724, this choice would be refused.
    EXPECT_EQ(result("main_crusade.php", "t@mapdecide&mid@MID&map@1&check@0"), "OK");
}
