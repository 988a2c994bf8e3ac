// The road of a new player, request by request, as the screens send them.
#include "tests/localserver/device.h"

namespace {

// Plays `player` through the campaign. The helpers insist on an "OK", so a test that expects a
// refusal calls `player.ask` itself.
class AdventureTest : public ServerTest {
protected:
    // A bad result is noted with the whole reply but doesn't end the test, so callers still get a
    // value to read and later lines may fail in its wake.
    Value act(const std::string& script, const std::string& request) {
        Value reply = player.ask(script, request);
        EXPECT_EQ(reply["result"].text(""), "OK") << script << " " << request << " " << reply.dump();
        return reply;
    }
    Value map() { return act("main_campaign.php", "t@map&mid@MID"); }

    // Fights a stage from start to end and returns the closing reply. Under rules 99 and 100 the
    // fight can't be won: the victory report must be refused, and only t@loseEV closes the battle.
    Value win(int stage) {
        std::string id = "&cid@" + std::to_string(stage);
        std::string text = player.send("proc_campaign.php", "t@start&mid@MID" + id);
        // The search runs over the raw text, before parsing, so the word may not turn up at any
        // depth of the reply.
        EXPECT_EQ(text.find("stamina"), std::string::npos);
        Value start = Value::parse(text);
        // A victory reported too soon after the start is refused, so the clock has to move before
        // the report.
        pass(secondsOfFight);
        if (start["rules"].whole() == 99 || start["rules"].whole() == 100) {
            EXPECT_EQ(
                player.ask("proc_campaign.php", "t@clear&mid@MID" + id + report(start))["result"].text(""),
                "error");
            return act("proc_campaign.php", "t@loseEV&mid@MID" + id);
        }
        return act("proc_campaign.php", "t@clear&mid@MID" + id + report(start));
    }
    void finishTutorial() {
        set("story", 10000);
        set("flags", "[gacha1st][gacha2nd][weaponMix]");
    }
};

}  // namespace

TEST_F(AdventureTest, TutorialCanBePlayedToItsEnd) {
    set("story", 0);
    set("flags", "");
    EXPECT_EQ(act("tutorial.php", "t@storySave&mid@MID&story@1400")["story"].whole(), 1400);
    // Progress never runs backwards here: 1000 sent after 1400 leaves 1400 standing.
    EXPECT_EQ(act("tutorial.php", "t@storySave&mid@MID&story@1000")["story"].whole(), 1400);
    EXPECT_EQ(act("heropage.php", "proc@param&mid@MID&cno@10001")["sum"]["equipWeapon"].whole(), 20001);
    EXPECT_EQ(map()["nextPos"].text(""), "20");
    EXPECT_EQ(win(21)["Hero"][0]["no"].whole(), 10002);
    EXPECT_EQ(map()["nextPos"].text(""), "30");

    Value drawn = act("tutorial.php", "t@gacha1st&mid@MID")["equips"][0]["equip"];
    // The draw is given once. It moves the story to 1600 by itself, without a storySave, so a
    // player who drops out right after it can't draw again.
    EXPECT_EQ(player.ask("tutorial.php", "t@gacha1st&mid@MID")["result"].text(""), "error");
    EXPECT_EQ(player.status()["story"].whole(), 1600) << "the draw and its mark belong together";
    EXPECT_NE(player.status()["flags"].text("").find("[gacha1st]"), std::string::npos);
    act("tutorial.php", "t@storySave&mid@MID&story@1700");
    EXPECT_NE(player.status()["flags"].text("").find("[weaponSet]"), std::string::npos);
    std::string id = drawn["id"].text("");
    Value equips = player.ask("localdbgetfunc.php", "t@getEquips&mid@MID");
    // Nothing handed out since the draw may have a higher id, or the new weapon would lose its
    // place in front.
    for (const Value& equip : equips.items())
        EXPECT_LE(equip["id"].whole(), drawn["id"].whole()) << "the drawn weapon comes first";
    Value worn = act("equipment.php", "t@equipeq&mid@MID&char@10001&type@1&equip@" + id);
    EXPECT_EQ(worn["equipno"].whole(), 20002);
    EXPECT_EQ(worn["equipdata"]["heroNo"].whole(), 10001);
    win(31);

    EXPECT_EQ(map()["nextPos"].text(""), "40");
    EXPECT_EQ(act("equipment.php", "t@strengeqCheck&mid@MID&equipid@" + id)["statusList"].size(), 5u);
    // One request with a single item number must leave all six slots filled.
    Value filled = act("equipment.php", "t@seteq&mid@MID&eqid@" + id + "&eq@1&item@24010001")["equip"];
    for (int slot = 1; slot <= 6; slot++)
        EXPECT_GT(filled["slot" + std::to_string(slot) + "no"].whole(), 0);
    act("tutorial.php", "t@storySave&mid@MID&story@1800");
    // The promotion itself moves the story from 1800 to 1900, just as the draws set their own
    // marks.
    Value promoted = act("equipment.php", "t@promoeq&mid@MID&eqid@" + id)["equip"];
    EXPECT_EQ(player.status()["story"].whole(), 1900);
    EXPECT_EQ(promoted["color"].whole(), 2);
    EXPECT_GE(promoted["atk"].whole(), filled["atk"].whole()) << "a promotion takes nothing away";

    win(41);
    EXPECT_EQ(map()["nextPos"].text(""), "50");
    win(51);
    EXPECT_EQ(map()["nextPos"].text(""), "100");
    EXPECT_EQ(act("playerdata_proc.php", "t@changeName&mid@MID&name@ヴェル")["afterName"].text(""), "ヴェル");
    EXPECT_EQ(act("tutorial.php", "t@gacha2nd&mid@MID")["get"].size(), 1u);
    EXPECT_EQ(player.status()["story"].whole(), 7777);
    // One weapon from gacha1st and one from gacha2nd make 2; the refused second try at gacha1st
    // adds nothing.
    EXPECT_EQ(act("mission.php", "t@check&mid@MID")["m31"]["now"].whole(), 2) << "these draws count, too";
    EXPECT_EQ(act("home_main.php", "t@makeMenu&mid@MID")["open"]["home"]["flag"].whole(), 1);
}

TEST_F(AdventureTest, AFinishedMissionCallsHomeUntilItIsClaimed) {
    finishTutorial();
    // Reads the mark on the home menu, which gathers the claims of all three mission scripts tried
    // below.
    auto calls = [&] { return act("home_main.php", "t@makeMenu&mid@MID")["home"]["flag"].whole() == 1; };
    EXPECT_FALSE(calls());
    win(21);
    ASSERT_TRUE(calls());
    // homeCheck decides when a script is done, not the list of missions, so whatever becomes
    // claimable only through a claim is taken in the next round.
    for (std::string script : {"dailymission.php", "mission.php", "limitedmission.php"})
        while (act(script, "t@homeCheck&mid@MID")["flag"].whole()) {
            Value missions = act(script, "t@check&mid@MID");
            // mission.php wants the number inside the entry, the other two scripts want the
            // entry's key.
            for (const auto& [key, mission] : missions.members())
                if (mission["flag"].whole() == 1)
                    act(script,
                        "t@get&mid@MID&no@" + (script == "mission.php" ? mission["no"].text("") : key));
        }
    EXPECT_FALSE(calls());
}

TEST_F(AdventureTest, WhoLagsBehindLearnsFourTimesAsFast) {
    finishTutorial();
    // The yardstick is the same stage and the same hero before the player's level is raised, so
    // the gap in levels is all that differs. If this win brought 10 points, the later one must
    // bring 40.
    Value usual = win(21)["equiplv"]["10001"][0];
    EXPECT_FALSE(usual.has("bonus"));
    set("lv", 20);
    Value late = win(21)["equiplv"]["10001"][0];
    EXPECT_TRUE(late.has("bonus"));
    EXPECT_EQ(late["getexp"].whole(), 4 * usual["getexp"].whole());
}

TEST_F(AdventureTest, WhoStaysAtHomeDoesNotFallBehindForGood) {
    finishTutorial();
    win(21);  // brings her
    // Only 10001 goes along from here, so whatever 10002 gains she gains without fighting.
    act("party.php", "proc@save&mid@MID&type@campaign&data@10001");
    constexpr const char* atHome = "10002";
    set("lv", 20);
    Value reply = win(21);
    // Both her own level and that of her first piece of gear have to rise above 1, as either one
    // left behind would keep her weak.
    EXPECT_GT(reply["herolv"][atHome]["aLv"].whole(), 1);
    EXPECT_GT(reply["equiplv"][atHome][0]["equip"]["lv"].whole(), 1);
}

TEST_F(AdventureTest, OnlyAPossibleVictoryIsPaidAndOnlyOnce) {
    finishTutorial();
    // This one battle stays open through all the refusals below, which shows that a rejected
    // report neither ends it nor spoils it for the honest one.
    Value start = act("proc_campaign.php", "t@start&mid@MID&cid@21");
    // The stamina is taken at the start, not at the victory: 60 - 3 = 57.
    EXPECT_EQ(player.status()["stamina"].whole(), 57);
    int money = player.status()["money"].whole();
    std::string honest = "t@clear&mid@MID&cid@21" + report(start);
    auto isPaid = [&](const std::string& request) {
        return player.ask("proc_campaign.php", request)["result"].text("") == "OK";
    };
    pass(3);
    EXPECT_FALSE(isPaid(honest)) << "nobody is so fast";
    pass(secondsOfFight);
    // Each entry spoils one part of the report: edata, idata or the heroes in mnos. The count of
    // -1 is there because a check for too much alone would let it through.
    for (const char* greedy :
         {"&edata@{\"20001\":5}&idata@null", "&edata@{\"20500\":1}&idata@null",
          "&edata@{\"20001\":-1}&idata@null", "&edata@null&idata@{\"29020001\":1}",
          "&edata@null&idata@null&mnos@10001*10009", "&edata@null&idata@null&multi@1&mnos@10001*10009"})
        EXPECT_FALSE(isPaid("t@clear&mid@MID&cid@21&clear@3" + std::string(greedy))) << greedy;
    EXPECT_FALSE(isPaid("t@clear&mid@MID&cid@31" + report(start))) << "another stage";
    // A refusal must also leave the purse alone, since an error reply could still hide a payment.
    EXPECT_EQ(player.status()["money"].whole(), money);

    // The open battle and what it may pay must outlive the server process, as the report comes
    // only after the restart.
    restart();
    pass(2 * secondsOfFight);
    loseNextAnswer();
    player.ask("proc_campaign.php", honest);
    // The server has paid, but the answer never arrived. Sending the same request again must bring
    // the reply without a second payment, so the money in it equals the money in the status. The
    // same report as a new request is refused below.
    Value paid = Value::parse(player.sendAgain());
    EXPECT_GT(paid["money"].whole(), money);
    EXPECT_EQ(player.status()["money"].whole(), paid["money"].whole());
    EXPECT_FALSE(isPaid(honest)) << "the battle is over";
    // Stage 553 is far from open to him, so neither its fight nor its event may be had by naming
    // the number.
    EXPECT_EQ(player.ask("proc_campaign.php", "t@start&mid@MID&cid@553")["result"].text(""), "error");
    EXPECT_EQ(player.ask("main_campaign.php", "t@advclear&mid@MID&cno@553&advid@1")["result"].text(""),
              "error");
}

TEST_F(AdventureTest, AVictoryIsPaidWhenTheClockWasSetBackMeanwhile) {
    finishTutorial();
    Value start = act("proc_campaign.php", "t@start&mid@MID&cid@21");
    // By the server's clock the fight now ends 60 seconds before it began. That must not count as
    // too fast, or an honest player would lose his reward.
    pass(-60);
    act("proc_campaign.php", "t@clear&mid@MID&cid@21" + report(start));
}

// Plays all five chapters by what the map offers, the way a player would, so a stage or event that
// fails to open the next one stops the walk here.
TEST_F(AdventureTest, WholeCampaignOpensStageByStage) {
    finishTutorial();
    for (int chapter = 1; chapter <= 5; chapter++) {
        std::string named = "t@map&mid@MID&cno@" + std::to_string(chapter);
        Value shown;
        // An empty nextPos means that the chapter has nothing left to open. `shown` lives outside
        // the loop because the last map is still needed for the hidden path.
        while (!(shown = act("main_campaign.php", named))["nextPos"].text("").empty()) {
            set("stamina", 100);
            std::string node = shown["nextPos"].text("");
            EXPECT_EQ(shown["orePos"].text(""), node) << "he goes on to what he has opened";
            Value list = act("main_campaign.php", "t@info&mid@MID&no@" + node)["list"];
            // The list was fetched before these fights, so a stage opened by one of them waits for
            // the next round. Stages that already have a star are passed over.
            for (const auto& [no, stage] : list.members())
                if (stage["hint"].whole() == 0 && stage["star"].whole() == 0 && stage["type"].whole() == 0)
                    win(stage["no"].whole());
        }
        EXPECT_EQ(shown["chap"]["no"].whole(), chapter);
        ASSERT_TRUE(shown.has("adv")) << "the hidden path is shown";
        EXPECT_EQ(shown["adv"]["campno"].whole(), chapter);
        // Ending the event takes it off the map and moves the player; his new place must be one
        // that the event's data names under "e".
        act("main_campaign.php", "t@advend&mid@MID&adv@" + shown["adv"]["no"].text(""));
        Value then = act("main_campaign.php", named);
        EXPECT_FALSE(then.has("adv"));
        EXPECT_NE(shown["adv"]["data"].text("").find("\"e\":" + then["orePos"].text("")), std::string::npos)
            << "he stays where the path has led him";
    }
    EXPECT_EQ(player.ask("localdbgetfunc.php", "t@getHeros&mid@MID").size(), 11u);
    EXPECT_EQ(act("main_campaign.php", "t@map&mid@MID&cno@1")["orePos"].whole(), 100)
        << "who comes back to a chapter stands at the end of its road";

    set("stamina", 100);
    EXPECT_FALSE(win(361).has("firstClear")) << "the story goes on nowhere";
    // Without a cno the map falls back on the chapter of the last fight, and stage 361 was just
    // fought, so chapter 3 comes up although chapter 5 was played to its end.
    EXPECT_EQ(map()["chap"]["no"].whole(), 3) << "where he has fought last";
}

TEST_F(AdventureTest, WhoHasWonAllAtAPlaceStandsWhereTheStoryWaits) {
    finishTutorial();
    // Writes the notes afresh and asks where he stands. The argument is pasted into the JSON
    // behind the last stage, so it has to bring its own leading comma.
    auto standsWith = [&](const std::string& sideQuest) {
        set("notes", Value::parse(R"({"node":210,"stages":{"211":3,"212":3,"213":3,"221":3,"222":3,"223":3,)"
                                  R"("231":3,"232":3,"233":3)" +
                                  sideQuest + "}}"));
        return act("main_campaign.php", "t@map&mid@MID&cno@2")["orePos"].whole();
    };
    EXPECT_EQ(standsWith(""), 210);
    // The nine stages and the node are the same as before; the entry for 214 alone moves him from
    // 210 to 240.
    EXPECT_EQ(standsWith(R"(,"214":-1)"), 240);
}

TEST_F(AdventureTest, GuestsComeAlongUntilTheyJoin) {
    finishTutorial();
    set("notes", Value::parse(R"({"stages":{"253":3,"313":3}})"));
    // Starting over and over is enough to see the guest, as nothing needs to be won for it.
    auto start = [&] { return act("proc_campaign.php", "t@start&mid@MID&cid@311"); };
    EXPECT_EQ(start()["heroAdd"].text(""), "10003-30002-1030002-0");
    // The player doesn't own 10003 yet, so his sheet has to be that of the guest, with the same
    // armour that heroAdd names in its third part.
    Value sheet =
        act("heropage.php", R"(proc@param&mid@MID&epara@{"lv":16,"color":1,"rank":1}&cno@10003)")["sum"];
    EXPECT_EQ(sheet["equipArmor"].whole(), 1030002);
    // Once he is the player's own hero, the same stage must come without the guest.
    server->order(Value::parse(R"({"order":"hero","no":10003})"));
    EXPECT_FALSE(start().has("heroAdd")) << "he would stand there twice";
}

TEST_F(AdventureTest, SomeFightsAreMeantToBeLost) {
    finishTutorial();
    set("notes", Value::parse(R"({"stages":{"243":3}})"));
    // Stage 243 won brings up an event that leads into the fight 244.
    Value event = act("main_campaign.php", "t@map&mid@MID&cno@2")["adv"];
    EXPECT_NE(event["data"].text("").find(R"("play":244)"), std::string::npos);
    act("main_campaign.php", "t@advend&mid@MID&adv@" + event["no"].text(""));
    // Watching the scenes to their end is not enough here, unlike with the other events. Only the
    // fight takes the event away, so nobody can slip past it by leaving in between.
    EXPECT_TRUE(act("main_campaign.php", "t@map&mid@MID&cno@2").has("adv")) << "until it has been fought";
    act("proc_campaign.php", "t@start&mid@MID&cid@244");
    std::string price = "t@recoverGem&mid@MID&cnt@1&mode@solo&char@1&check@1";
    EXPECT_EQ(player.ask("playerdata_proc.php", price)["result"].text(""), "none")
        << "no gems for a lost cause";
    act("proc_campaign.php", "t@loseEV&mid@MID&cid@244");
    EXPECT_FALSE(act("main_campaign.php", "t@map&mid@MID&cno@2").has("adv"));
    // The defeat counts as progress: 251 is open now, and the lost fight can't be started again.
    EXPECT_EQ(player.ask("main_campaign.php", "t@opencheck&mid@MID&cid@251")["result"].text(""), "OK");
    EXPECT_EQ(player.ask("proc_campaign.php", "t@start&mid@MID&cid@244")["result"].text(""), "error");
}

TEST_F(AdventureTest, WhoHasWonALessonIsNotTaughtAgain) {
    finishTutorial();
    constexpr int lessonOnSpecials = 98;
    // Each call starts a new battle and leaves it unfinished, so it costs stamina but teaches
    // nothing; only the win in between may turn 98 into 0.
    auto rules = [&] { return act("proc_campaign.php", "t@start&mid@MID&cid@21")["rules"].whole(); };
    EXPECT_EQ(rules(), lessonOnSpecials);
    win(21);
    EXPECT_EQ(rules(), 0);
}

TEST_F(AdventureTest, ABossLeavesAMemoryToWhoeverBeatsHimFirst) {
    finishTutorial();
    constexpr const char* memory = "70001";
    // Looks through the whole bag, since the reply is a list and not keyed by number. An item that
    // isn't there counts as 0.
    auto memories = [&] {
        Value bag = player.ask("localdbgetfunc.php", "t@getItems&mid@MID");
        for (const Value& item : bag.items())
            if (item["no"].text("") == memory) return item["qty"].whole();
        return 0;
    };
    // The road to the boss has to be walked in this order, as each of these wins must be accepted
    // before 103 is fought.
    for (int stage : {21, 31, 41, 51, 101, 102})
        win(stage);
    Value reply = win(103);
    EXPECT_GE(reply["luckDrop"][memory].whole(), 10);
    // The client gets the drops a second time as single entries, and their number must agree with
    // the count beside them.
    EXPECT_EQ(reply["luckDropView"].size(), reply["luckDropCnt"].whole());
    EXPECT_GE(memories(), 10);
    // A later win may still drop some, but never again the ten of the first time.
    EXPECT_LT(win(103)["luckDrop"][memory].whole(), 10);
}

TEST_F(AdventureTest, SomePlacesOfferOneFightADay) {
    finishTutorial();
    set("notes", Value::parse(R"({"stages":{"243":3,"244":1,"253":3}})"));
    // Finds the node of type -1. Here 0 means that today's fight is still to be had and -1 that it
    // is used up; 9 stands for a node that is closed or not there, so neither can pass for a real
    // flag.
    auto flag = [&] {
        Value nodes = act("main_campaign.php", "t@map&mid@MID&cno@2")["map"];
        for (const Value& node : nodes.items())
            if (node["type"].whole() == -1) return node["open"].whole() ? node["flag"].whole() : 9;
        return 9;
    };
    EXPECT_EQ(flag(), 0);
    win(291);
    EXPECT_EQ(flag(), -1);
    EXPECT_EQ(player.ask("proc_campaign.php", "t@start&mid@MID&cid@291")["result"].text(""), "error");
    // A whole day reaches the next date whatever the time was before.
    pass(24 * 3600);
    EXPECT_EQ(flag(), 0);
    // Ten tickets are more than all the skips below need, so a refusal can only come from the
    // limit of one a day.
    server->order(Value::parse(R"({"order":"give","no":29010001,"qty":10})"));
    auto skip = [&](const char* runs) {
        return player.ask("proc_campaign_raid.php", std::string("mid@MID&cid@291&ctime@") + runs);
    };
    // Two runs at once are refused as a whole; the server doesn't cut them down to the one
    // allowed.
    EXPECT_EQ(skip("2")["info"].text(""), "cnt");
    EXPECT_EQ(skip("1")["list"].size(), 1u);
    EXPECT_EQ(flag(), -1) << "a ticket takes the fight of the day";
    EXPECT_EQ(skip("1")["info"].text(""), "cnt");
}

TEST_F(AdventureTest, AFightOverMidnightLeavesTheNextDayItsOwn) {
    finishTutorial();
    set("notes", Value::parse(R"({"stages":{"243":3,"244":1,"253":3}})"));
    // Puts the start half a fight before the change of day. If a fight took 60 seconds, it would
    // begin 30 seconds before midnight and end 30 after.
    pass(14 * 3600 - secondsOfFight / 2);
    // The first fight belongs to the day it began in, so the second one is still free on the new
    // day. The third is refused because the new day's fight is gone by then.
    win(291);
    win(291);
    EXPECT_EQ(player.ask("proc_campaign.php", "t@start&mid@MID&cid@291")["result"].text(""), "error");
}

TEST_F(AdventureTest, SkippingNeedsStarsTicketsAndStamina) {
    finishTutorial();
    set("lv", 50);  // too high to rise and get stamina for it
    auto skip = [&](const std::string& runs) {
        return player.ask("proc_campaign_raid.php", "mid@MID&cid@21&ctime@" + runs);
    };
    EXPECT_EQ(skip("1")["info"].text(""), "star");
    win(21);
    // Four are too many and three go through below, so the refused request must not have used up
    // tickets.
    EXPECT_EQ(skip("4")["info"].text(""), "ticket");
    // A negative number would pass any test for too few tickets or too little stamina, and so
    // needs a refusal of its own.
    EXPECT_EQ(skip("-3")["info"].text(""), "cnt");
    EXPECT_EQ(skip("3")["list"].size(), 3u);
    // The one fight and the three skips cost 3 each: 60 - 12 = 48. The refused requests took
    // nothing.
    EXPECT_EQ(player.status()["stamina"].whole(), 60 - 4 * 3);
    set("stamina", 2);
    EXPECT_EQ(skip("1")["info"].text(""), "stamina");
}

TEST_F(AdventureTest, FriendsFindAndFollowEachOther) {
    RemoteDevice other(server, "000000000002-1700000000");
    other.login();
    other.ask("playerdata_proc.php", "t@changeName&mid@MID&name@トモ");
    std::string friendId = std::to_string(other.account);
    EXPECT_EQ(act("friend.php", "t@search&mid@MID&searchid@" + friendId)["master"]["name"].text(""), "トモ");
    EXPECT_EQ(player.ask("friend.php", "t@search&mid@MID&searchid@MID")["info"].text(""), "myid");
    act("friend.php", "t@gofollow&mid@MID&emid@" + friendId);
    // Following twice must not fail, but it may leave only one entry in the list.
    act("friend.php", "t@gofollow&mid@MID&emid@" + friendId);
    EXPECT_EQ(act("friend.php", "t@followlist&mid@MID")["follow"].size(), 1u);
    // Once another player is there, he is offered as a helper with the weapon he really wears.
    Value helpers = act("friend.php", "t@coopMember&mid@MID")["list"];
    EXPECT_TRUE(std::ranges::any_of(helpers.items(), [&](const Value& helper) {
        return helper["mid"].whole() == other.account && helper["weapon"]["no"].whole() == 20001;
    }));
    EXPECT_EQ(act("heropage.php", "proc@param&mid@" + friendId + "&cno@10001")["sum"]["no"].whole(), 10001);

    // `player` already follows, so fans 1 to 49 make 50 followers and fan 50 would be the 51st,
    // the only one refused.
    constexpr int most = 50;
    std::string last;
    for (int fan = 1; fan <= most; fan++) {
        // Adding to a number of twelve digits gives each fan an identity of his own in the same
        // form as the others.
        RemoteDevice device(server, std::to_string(100000000000 + fan) + "-1700000000");
        device.login();
        last = device.send("friend.php", "t@gofollow&mid@MID&emid@" + friendId);
        EXPECT_EQ(last.find("OK") != std::string::npos, fan < most) << "fan " << fan << " after the first";
    }
    // `last` still holds the answer to the refused fan, which must tell him in words that the
    // limit is reached.
    EXPECT_NE(last.find("上限"), std::string::npos);
}

TEST_F(AdventureTest, NobodyIsAlone) {
    finishTutorial();
    // No other device has logged in here, so the server has to come up with helpers by itself, and
    // near the player's level both times.
    for (int level : {1, 30}) {
        set("lv", level);
        Value helpers = act("friend.php", "t@coopMember&mid@MID")["list"];
        ASSERT_GE(helpers.size(), 5u);
        for (const Value& helper : helpers.items()) {
            EXPECT_NEAR(helper["lv"].whole(), level, 8) << helper.dump();
            // A weapon may strike with only one of the two powers, so the sum is tested.
            EXPECT_GT(helper["weapon"]["atk"].whole() + helper["weapon"]["matk"].whole(), 0);
        }
    }
    std::string friendId = act("friend.php", "t@coopMember&mid@MID")["list"][0]["mid"].text("");
    act("friend.php", "t@gofollow&mid@MID&emid@" + friendId);
    Value known = act("friend.php", "t@followlist&mid@MID")["followex"][0];
    // The avatar text begins with the five digits of the hero's number, which is all that the
    // other screens need to ask for the hero.
    std::string hero = known["avatar"].text("").substr(0, 5);
    Value sheet = act("heropage.php", "proc@param&mid@" + friendId + "&cno@" + hero)["sum"];
    // List and sheet are separate replies about the same made-up friend, so they must agree on the
    // weapon.
    EXPECT_EQ(sheet["equipWeapon"].whole(), known["weapon"]["no"].whole());
    EXPECT_GT(act("heropage.php", "proc@otherHero&mid@MID&data@" + friendId + "-" + hero +
                                      "*")[friendId + "-" + hero]["power"]
                  .whole(),
              0);
}

// Friends stand on the first page, so there must be nobody whom the player has long outgrown.
TEST_F(AdventureTest, FriendsOfTheFirstDaysDontHideStrongHelpers) {
    finishTutorial();
    auto helpers = [&] { return act("friend.php", "t@coopMember&mid@MID")["list"]; };
    Value first = helpers();
    // Follows everybody on the first page, so at level 30 every one of them would be in the way if
    // followed players still came first.
    for (const Value& helper : first.items())
        act("friend.php", "t@gofollow&mid@MID&emid@" + helper["mid"].text(""));
    EXPECT_GT(helpers()[0]["follow"].whole(), 0);
    set("lv", 30);
    Value later = helpers();
    // The page must be filled up again with others; an empty one would pass the loop below without
    // showing anything.
    ASSERT_GE(later.size(), 5u);
    for (const Value& helper : later.items())
        EXPECT_EQ(helper["follow"].whole(), 0) << helper.dump();
}

TEST_F(AdventureTest, StaminaComesBackWithTime) {
    finishTutorial();
    act("proc_campaign.php", "t@start&mid@MID&cid@21");
    // One point comes back every 360 seconds, so at 359 there are still 57 and a second later 58.
    pass(359);
    EXPECT_EQ(act("playerdata_proc.php", "t@stamina&mid@MID&tm@1")["stamina"].whole(), 57);
    pass(1);
    Value one = act("playerdata_proc.php", "t@stamina&mid@MID&tm@1");
    EXPECT_EQ(one["stamina"].whole(), 58);
    EXPECT_EQ(one["status"].text(""), "recover");
    // The time the client claims in tm counts for nothing; the server goes by its own clock.
    EXPECT_EQ(act("playerdata_proc.php", "t@stamina&mid@MID&tm@99999999")["stamina"].whole(), 58);
    // 100000 seconds would be worth 277 points, but a full bar stops at 60.
    pass(100000);
    EXPECT_EQ(player.status()["stamina"].whole(), 60);
    act("proc_campaign.php", "t@start&mid@MID&cid@21");
    pass(-100000);
    // Any request lets the server notice that the clock has jumped back. The two starts leave 60 -
    // 6 = 54, and 360 seconds later there must be 55, not a wait until the old time is reached
    // again.
    player.status();
    act("proc_campaign.php", "t@start&mid@MID&cid@21");
    pass(360);
    EXPECT_EQ(player.status()["stamina"].whole(), 55) << "after the clock was set back, too";
}

TEST_F(AdventureTest, WhoOnlyWaitsGetsStaminaAfterTheClockWasAhead) {
    finishTutorial();
    pass(5 * 3600);
    act("proc_campaign.php", "t@start&mid@MID&cid@21");
    pass(-5 * 3600);
    // The first request after the jump finds the 57 left by the start and counts afresh from
    // there; each further 360 seconds bring one point. Without that he would wait five hours for
    // the first.
    for (int stamina : {57, 58, 59}) {
        EXPECT_EQ(act("playerdata_proc.php", "t@stamina&mid@MID&tm@1")["stamina"].whole(), stamina);
        pass(360);
    }
}

TEST_F(AdventureTest, WhoInvitesAndWhoComesBothGetSomething) {
    RemoteDevice guest(server, "000000000002-1700000000");
    guest.login();
    auto result = [](RemoteDevice& who, const std::string& request) {
        return who.ask("invite.php", request)["result"].text("");
    };
    std::string code = player.ask("invite.php", "t@check&mid@MID")["inviteId"].text("");
    // Nobody can invite himself, and a guest can name only one host, whether or not the code is
    // good.
    EXPECT_EQ(player.ask("invite.php", "t@inviteInput&mid@MID&inviteId@" + code)["info"].text(""),
              "inviteId");
    EXPECT_EQ(result(guest, "t@inviteInput&mid@MID&inviteId@" + code), "ok");
    EXPECT_EQ(guest.ask("invite.php", "t@inviteInput&mid@MID&inviteId@" + code)["info"].text(""), "already");
    EXPECT_EQ(guest.ask("present.php", "t@check&mid@MID")["present"].size(), 1u);
    // The host's reward appears without any action of his own, through the guest's input alone.
    EXPECT_EQ(player.ask("invite.php", "t@check&mid@MID")["rewardFlag"].whole(), 1);
    EXPECT_EQ(player.ask("invite.php", "t@inviteReward&mid@MID")["list"]["okcnt"][0]["key"].text(""), "c1");
    // The key c1 comes from the list just read; claimed once, it must be refused the second time.
    EXPECT_EQ(result(player, "t@rewardGet&mid@MID&type@okcnt&key@c1"), "ok");
    EXPECT_EQ(result(player, "t@rewardGet&mid@MID&type@okcnt&key@c1"), "error");
    std::string member = "&eid@" + std::to_string(guest.account) + "&type@1";
    EXPECT_EQ(result(player, "t@inviteMail&mid@MID" + member), "ok");
    EXPECT_EQ(player.ask("invite.php", "t@inviteMailCheck&mid@MID" + member)["info"].text(""), "mail");
    EXPECT_EQ(player.ask("invite.php", "t@inviteRemove&mid@MID" + member)["info"].text(""), "login");

    RemoteDevice lone(server, "000000000003-1700000000");
    lone.login();
    // Someone who knows nobody is offered a code by the server itself, and it must work like that
    // of a real player.
    std::string offered = lone.ask("invite.php", "t@inviteCheck&mid@MID")["list"][0]["inviteId"].text("");
    EXPECT_EQ(result(lone, "t@inviteInput&mid@MID&inviteId@" + offered), "ok") << "a neighbour's";

    EXPECT_EQ(lone.send("serial.php", "t@get&mid@MID&code@PELLYN"), "OK");
    EXPECT_EQ(lone.send("serial.php", "t@get&mid@MID&code@PELLYN"), "already");
    // The same code again is "already", while another code after the first is "once", so the
    // client can tell the two refusals apart.
    EXPECT_EQ(lone.send("serial.php", "t@get&mid@MID&code@KATARIBI"), "once");
}
