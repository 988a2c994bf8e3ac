// Whatever costs something: draws, growth, sales, shops, presents.
#include "engine/database.h"
#include "localserver/gachas.h"
#include "tests/faults.h"
#include "tests/localserver/device.h"
#include "tools/folders.h"

#include <csignal>
#include <sys/resource.h>

namespace {

// Spends and earns through the game's scripts and then asks the server again what the player has,
// so that an answer and the stored state are checked against each other. Requests that change
// something may be repeated after a lost answer, and must then neither charge nor give twice.
// Where a price, a rate or a daily limit matters, the tests set the purse first or move the clock
// by whole days. A few reach past the scripts to the database, the disk limit or the drawing code
// itself.
class TradeTest : public ServerTest {
protected:
    TradeTest() {
        set("story", 10000);
        set("flags", "[gacha1st][gacha2nd][weaponMix]");
    }
    Value ask(const std::string& script, const std::string& request) { return player.ask(script, request); }
    int money() { return player.status()["money"].whole(); }
    int gems() { return player.status()["gem"].whole(); }
    // The first piece in the list. Before anything is drawn it is the one that the hero wears.
    Value firstEquip() { return ask("localdbgetfunc.php", "t@getEquips&mid@MID")[0]; }
};

}  // namespace

TEST_F(TradeTest, DrawIsPaidOnceAndTheSecondOneAgain) {
    set("gemfree", 6000);
    std::string roll = "t@roll&mid@MID&gid@1&cnt@10";
    loseNextAnswer();
    EXPECT_TRUE(ask("gacha_proc.php", roll).isAbsent());
    // The same request once more: it must bring the draw that was already paid, not a new one.
    std::string first = player.sendAgain();
    EXPECT_EQ(Value::parse(first)["get"].size(), 10u);
    restart();
    EXPECT_EQ(player.sendAgain(), first) << "after a restart of the server too";
    // Ten draws cost 2700: 6000 - 2700 = 3300 after two repeats, 600 after a new request, and then
    // too little for a third.
    EXPECT_EQ(gems(), 3300);
    ask("gacha_proc.php", roll);
    EXPECT_EQ(gems(), 600);
    EXPECT_EQ(ask("gacha_proc.php", roll)["info"].text(""), "gem");
    // Two paid draws of ten, and the piece that the player began with.
    EXPECT_EQ(ask("localdbgetfunc.php", "t@getEquips&mid@MID").size(), 21u);
    EXPECT_EQ(ask("gacha_proc.php", "t@roll&mid@MID&gid@1&cnt@-10")["result"].text(""), "error");
}

TEST_F(TradeTest, OnlyDeedsKeepTheirFirstAnswer) {
    set("gemfree", 300);
    std::string roll = "t@roll&mid@MID&gid@1&cnt@1";
    ask("gacha_proc.php", roll);  // today's free draw
    set("gemfree", 0);
    EXPECT_EQ(ask("gacha_proc.php", roll)["info"].text(""), "gem");
    set("gemfree", 300);
    // The refused draw was not kept as an answer, so now that 300 gems are there the repeat really
    // draws and pays.
    EXPECT_EQ(Value::parse(player.sendAgain())["result"].text(""), "OK") << "a refusal is no deed";
    EXPECT_EQ(gems(), 0);
    set("gemfree", 50);
    // The repeat tells the purse of this moment, so the answer to a mere look is not kept either.
    EXPECT_EQ(Value::parse(player.sendAgain())["gem"].whole(), 50) << "who looks is told what is";
}

// Payment and goods agree, whatever the disk has room for, and so does what the player is told.
TEST_F(TradeTest, AFullDiskRefusesInsteadOfPretending) {
    mayReport("refused by the database");
    // More tickets than the 60 draws need, and a bag of 300 below, so that only the disk can stop
    // a draw.
    server->order(Value::parse(R"({"order":"give","no":29020001,"qty":100})"));  // tickets
    set("equipMax", 300);
    auto pieces = [&] { return int(ask("localdbgetfunc.php", "t@getEquips&mid@MID").size()); };
    int before = pieces(), told = 0;
    // Writing past the limit raises SIGXFSZ, which ends the process by default. Ignored, it leaves
    // the write to fail with an error that the database can report.
    auto former = std::signal(SIGXFSZ, SIG_IGN);
    rlimit whole{};
    getrlimit(RLIMIT_FSIZE, &whole);
    // Room for about 100000 more bytes, counted from the present size of the write-ahead log, so
    // the first draws fit and later ones do not. The hard limit stays as it was, or the old soft
    // limit could not be put back.
    rlimit full{.rlim_cur = std::filesystem::file_size(folder / "state/players-wal") + 100000,
                .rlim_max = whole.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    for (int i = 0; i < 60; i++)
        told += int(ask("gacha_proc.php", "t@roll&mid@MID&gid@3&cnt@1")["equips"].size());
    // The limit holds for the whole process, so it is lifted before anything else is checked.
    setrlimit(RLIMIT_FSIZE, &whole);
    std::signal(SIGXFSZ, former);
    // Some draws must have succeeded and some failed, otherwise the comparison that follows would
    // show little.
    EXPECT_GT(told, 0);
    EXPECT_LT(told, 60);
    // Each piece that was announced is in the bag, and none is there that was not announced.
    EXPECT_EQ(pieces() - before, told);
    EXPECT_EQ(ask("gacha_proc.php", "t@roll&mid@MID&gid@3&cnt@1")["result"].text(""), "OK");
}

TEST_F(TradeTest, EveryRateOfAGachaHasItems) {
    Value gachas = ask("gacha_proc.php", "t@check&mid@MID")["data"];
    EXPECT_EQ(gachas.size(), 4u);
    for (const Value& gacha : gachas.items())
        for (const Value& pool : gacha["content"].items())
            EXPECT_GT(pool.size(), 0u) << gacha["title"].text("");
}

// The table that players read is the one that draws.
TEST_F(TradeTest, AHundredThousandDrawsKeepToTheRatesThatAreShown) {
    constexpr int draws = 100000;
    // Draws directly from the game's content instead of through requests, which keeps 100000 draws
    // for each gacha affordable.
    localserver::Content content(contentFolder());
    localserver::Draws chance;
    // A fixed seed makes every run draw the same, so the result does not waver.
    chance.seed(7);
    Value shown = ask("gacha_proc.php", "t@check&mid@MID")["data"];
    for (std::size_t i = 0; i < shown.size(); i++) {
        // Pairs the shown gachas with those of the content by position, so both have to keep the
        // same order.
        auto pools = poolsOf(content, content.page("gacha")[i]);
        std::map<int, int> drawn;
        for (int each = 0; each < draws; each++)
            drawn[drawFrom(pools, chance)]++;
        for (std::size_t grade = 0; grade < shown[i]["provide"].size(); grade++) {
            int ofGrade = 0;
            for (const Value& item : shown[i]["content"][grade].items()) {
                // An item that was never drawn is counted as 0 by the map and fails here.
                EXPECT_GT(drawn[item.whole()], 0) << item.whole();
                ofGrade += drawn[item.whole()];
            }
            double percent = 100.0 * ofGrade / draws;
            // At a rate of 50 percent, 100000 draws scatter by about 0.16 points, so 0.6 leaves
            // room for chance but not for a wrong table.
            EXPECT_NEAR(percent, shown[i]["provide"][grade]["par"].num(0), 0.6) << shown[i]["title"].text("");
        }
    }
}

TEST_F(TradeTest, FullBagSendsGearToThePresentBox) {
    set("gemfree", 3000);
    set("equipMax", 5);
    Value drawn = ask("gacha_proc.php", "t@roll&mid@MID&gid@1&cnt@10");
    // The bag of 5 already holds one piece, so 4 of the 10 fit and the other 6 become presents.
    EXPECT_EQ(drawn["equips"].size(), 4u);
    Value box = ask("present.php", "t@check&mid@MID");
    ASSERT_EQ(box["present"].size(), 6u);
    std::string get = "t@get&mid@MID&pid@" + box["present"][0]["id"].text("");
    // While the bag is full the present stays in the box, so the same request succeeds once there
    // is one more place.
    EXPECT_TRUE(ask("present.php", get).has("messe"));
    set("equipMax", 6);
    EXPECT_EQ(ask("present.php", get)["equips"].size(), 1u);
    EXPECT_EQ(ask("present.php", get)["info"].text(""), "open");
}

TEST_F(TradeTest, ThreeHundredPresentsComeAtOnce) {
    EXPECT_FALSE(ask("home_main.php", "t@check&mid@MID").has("present")) << "a badge with a 0";
    server->order(Value::parse(R"({"order":"present","type":"money","qty":10,"count":300})"));
    EXPECT_EQ(ask("home_main.php", "t@check&mid@MID")["present"].whole(), 300);
    EXPECT_EQ(ask("present.php", "t@check&mid@MID")["present"].size(), 300u);
    // 300 presents of 10 each, all taken by one request.
    EXPECT_EQ(ask("present.php", "t@allget&mid@MID")["player"]["money"].whole(), 3000);
    EXPECT_TRUE(ask("present.php", "t@check&mid@MID").has("none"));
}

TEST_F(TradeTest, PreviewChangesNothing) {
    set("gemfree", 100);
    ask("tutorial.php", "t@flagsSave&mid@MID&flags@kingdom1st");
    // With check@1 the server tells what would come of it; the same request without it does the
    // deed.
    Value preview = ask("inventory.php", "t@equipmax&mid@MID&check@1");
    EXPECT_EQ(preview["aequipMax"].whole(), 55);
    EXPECT_EQ(player.status()["equipMax"].whole(), 50);
    EXPECT_EQ(gems(), 100);
    ask("inventory.php", "t@equipmax&mid@MID");
    EXPECT_EQ(player.status()["equipMax"].whole(), 55);
    EXPECT_EQ(gems(), 50);
    set("gemfree", 20);
    Value dear = ask("inventory.php", "t@equipmax&mid@MID&check@1");
    EXPECT_EQ(dear["info"].text(""), "gem");
    // The answer gives the purse as it would be afterwards, here 20 - 50 = -30, so the price comes
    // back as 20 - (-30) = 50.
    EXPECT_EQ(20 - dear["gem"].whole(), 50) << "the price that the question names";
}

TEST_F(TradeTest, WornOrForeignPiecesAreNotSold) {
    Value worn = firstEquip();
    std::string id = worn["id"].text(""), no = worn["no"].text("");
    // An entry of the list is id*number*quantity, and check@0 makes it a real sale.
    auto sell = [&](const std::string& list) {
        return ask("inventory.php", "t@sell&mid@MID&type@eq&list@" + list + "&check@0");
    };
    EXPECT_EQ(sell(id + "*" + no + "*1")["info"].text(""), "equip");
    EXPECT_EQ(sell(id + "*90007*1")["info"].text(""), "qty") << "the price of another item";
    // The number is right, but the player has no piece with this id.
    EXPECT_EQ(sell("999*" + no + "*1")["info"].text(""), "qty");
    // A negative quantity would turn a sale into a purchase, so it is refused outright.
    EXPECT_EQ(ask("inventory.php", "t@sell&mid@MID&type@item&list@0*24010001*-5&check@0")["result"].text(""),
              "error");
    int before = money();
    EXPECT_EQ(ask("inventory.php", "t@sell&mid@MID&type@item&list@0*24010001*1&check@0")["agold"].whole(),
              before + 20);
}

TEST_F(TradeTest, HammersRaiseAPieceUpToThePartysCap) {
    server->order(Value::parse(R"({"order":"give","no":26010003,"qty":500})"));
    Value before = firstEquip();
    std::string use = "t@lvupeq&mid@MID&eqid@" + before["id"].text("") + "&use@";
    // One more than he has, none at all, and 500 + 1 in two entries that only together are too
    // many. None of these may use up a hammer, since the next step needs all 500.
    for (const char* hammers : {"26010003*501", "26010003*0", "26010003*500-26010003*1"})
        EXPECT_EQ(ask("inventory.php", use + hammers)["info"].text(""), "qty") << hammers;
    // The answer is ordered by hero and then by the id of the piece.
    Value grown = ask("inventory.php", use + "26010003*500")["equiplv"]["10001"][before["id"].text("")];
    EXPECT_EQ(grown["aLv"].whole(), 10);
    EXPECT_TRUE(ask("inventory.php", use + "26010001*1").has("messe")) << "no hammer is wasted at the cap";
    EXPECT_GT(grown["equip"]["atk"].whole(), before["atk"].whole());
}

TEST_F(TradeTest, WhatAPlayerOwnsIsAsStrongAsTheTablesTellNow) {
    auto owned = [&] {
        return player.send("localdbgetfunc.php", "t@getEquips&mid@MID") +
               player.send("localdbgetfunc.php", "t@getHeros&mid@MID");
    };
    std::string now = owned();
    auto state = Database::open(folder / "state/players");  // as a version with weaker weapons has left it
    ASSERT_TRUE(state->run("UPDATE equips SET data = json_set(data, '$.atk', 1, '$.power', 1)"));
    ASSERT_TRUE(state->run("UPDATE heroes SET data = json_set(data, '$.maxhp', 1, '$.power', 1)"));
    // Makes sure that the changed rows are really what the server reads; without this the last
    // check would prove nothing.
    EXPECT_NE(owned(), now);
    // The login works the values out anew from the tables. The answers are compared as raw text,
    // so every field has to match again.
    player.login();
    EXPECT_EQ(owned(), now);
}

// A whip of more power than a blade is worth less to somebody who fights best with blades.
TEST_F(TradeTest, AHeroWhoIsDressedByTheGameIsAsStrongAsHeCanBe) {
    int most = 0;
    for (int weapon : {20002, 60005}) {
        server->order(Value::object({{"order", "give"}, {"no", weapon}}));
        Value equips = ask("localdbgetfunc.php", "t@getEquips&mid@MID");
        // A piece just given stands last in the list.
        std::string id = equips[equips.size() - 1]["id"].text("");
        Value worn = ask("equipment.php", "t@equipeq&mid@MID&char@10001&type@1&equip@" + id);
        most = std::max(most, worn["statustotal"]["power"].whole());
    }
    // The loop has left the second weapon in the hero's hand, so if the first is better the game
    // has to change it back.
    Value dressed = ask("equipment.php", "t@recommendEq&mid@MID&heroNO@10001&check@0");
    EXPECT_EQ(dressed["statustotal"]["power"].whole(), most);
}

TEST_F(TradeTest, AMissionLeadsToTheFirstHammer) {
    server->order(Value::parse(R"({"order":"player","set":{"notes":{"stages":{"21":3}}}})"));
    // Fetching this reward comes before the upgrade because the hammer used below is part of it.
    ask("mission.php", "t@get&mid@MID&no@1");
    // A missing flag reads as -2, which is none of the values in use: 0 for not done, 1 for done
    // and -1 for fetched.
    auto flag = [&] { return ask("mission.php", "t@check&mid@MID")["m07"]["flag"].whole(-2); };
    EXPECT_EQ(flag(), 0);
    ask("inventory.php", "t@lvupeq&mid@MID&eqid@" + firstEquip()["id"].text("") + "&use@26010001*1");
    EXPECT_EQ(flag(), 1);
}

TEST_F(TradeTest, ShopSellsEachProductOnce) {
    set("money", 100000);
    Value shelf = ask("store.php", "t@check&mid@MID")["list"];
    ASSERT_EQ(shelf.size(), 8u);
    // Looks for a product that has a price in money and falls back on the first. The pointer
    // refers into shelf, which has to outlive it.
    const Value* product = &shelf[0];
    for (const Value& other : shelf.items())
        if (other.has("price")) product = &other;
    std::string buy = "t@buy&mid@MID&no@" + (*product)["no"].text("") + "&q@" + (*product)["qty"].text("");
    EXPECT_EQ(ask("store.php", buy)["money"].whole(), 100000 - (*product)["price"].whole());
    EXPECT_EQ(ask("store.php", buy)["info"].text(""), "already");
    pass(24 * 3600);
    // A flag of 1 means that the product can be bought; a sold one shows 0 until the goods change.
    EXPECT_EQ(ask("store.php", "t@check&mid@MID")["list"][0]["flag"].whole(), 1);
}

TEST_F(TradeTest, NewGoodsThatHaveComeByThemselvesCostNothing) {
    set("gemfree", 100);
    ask("store.php", "t@check&mid@MID");
    // New goods cost 20 gems.
    EXPECT_EQ(ask("store.php", "t@refresh&mid@MID")["gem"].whole(), 80);
    pass(24 * 3600);
    // The day has changed the goods already, so the first refresh merely shows them. The next one
    // asks for other goods and costs 20 again.
    EXPECT_EQ(ask("store.php", "t@refresh&mid@MID")["gem"].whole(), 80) << "he still saw yesterday's";
    EXPECT_EQ(ask("store.php", "t@refresh&mid@MID")["gem"].whole(), 60);
}

TEST_F(TradeTest, AClockThatWasAheadForAWhileHoldsNothingUp) {
    constexpr int year = 365 * 24 * 3600;
    // Everything up to the step back happens a year ahead, so the purchase, the new name and the
    // merchant all leave times in the future behind.
    pass(year);
    set("money", 10'000'000);
    set("gemfree", 10'000);
    Value product = ask("store.php", "t@check&mid@MID")["list"][0];
    std::string buy = "t@buy&mid@MID&no@" + product["no"].text("") + "&q@" + product["qty"].text("");
    ask("store.php", buy);
    EXPECT_EQ(ask("store.php", "t@check&mid@MID")["list"][0]["flag"].whole(), 0);
    EXPECT_EQ(ask("playerdata_proc.php", "t@changeName&mid@MID&name@旅人")["result"].text(""), "OK");
    server->order(Value::parse(R"({"order":"merchant"})"));
    EXPECT_FALSE(ask("peddlershop.php", "t@check&mid@MID")["list"].empty());

    pass(-year);
    EXPECT_EQ(ask("store.php", "t@check&mid@MID")["list"][0]["flag"].whole(), 1) << "new goods";
    // The last change of name now lies a year ahead and must not count as a waiting time.
    EXPECT_EQ(ask("playerdata_proc.php", "t@changeName&mid@MID&name@帰り人")["result"].text(""), "OK");
    EXPECT_TRUE(ask("peddlershop.php", "t@check&mid@MID")["list"].empty()) << "he has left";
}

TEST_F(TradeTest, MissionPaysOnceADay) {
    EXPECT_EQ(ask("dailymission.php", "t@homeCheck&mid@MID")["flag"].whole(), 0);
    // The mission is not done yet, so its reward cannot be fetched; a single draw below completes
    // it.
    EXPECT_EQ(ask("dailymission.php", "t@get&mid@MID&no@d03")["result"].text(""), "error");
    ask("gacha_proc.php", "t@roll&mid@MID&gid@2&cnt@1");
    EXPECT_EQ(ask("dailymission.php", "t@homeCheck&mid@MID")["flag"].whole(), 1);
    EXPECT_EQ(ask("dailymission.php", "t@get&mid@MID&no@d03")["reward"][0]["no"].whole(), 29010001);
    EXPECT_EQ(ask("dailymission.php", "t@check&mid@MID")["d03"]["flag"].whole(), -1);
    pass(24 * 3600);
    // On the next day the mission begins anew instead of staying fetched.
    EXPECT_EQ(ask("dailymission.php", "t@check&mid@MID")["d03"]["flag"].whole(), 0);
}

TEST_F(TradeTest, LoginBonusComesOnceADay) {
    EXPECT_TRUE(ask("loginpresent.php", "t@check&mid@MID").has("present"));
    EXPECT_FALSE(ask("loginpresent.php", "t@check&mid@MID").has("present"));
    pass(24 * 3600);
    Value next = ask("loginpresent.php", "t@check&mid@MID");
    EXPECT_EQ(next["day"].whole(), 2);
    // One gift for each of the two days; the second request on the first day added none.
    EXPECT_EQ(ask("present.php", "t@check&mid@MID")["present"].size(), 2u);
}

TEST_F(TradeTest, EachMonthHasACalendarOfItsOwn) {
    // The clock moves after each round, so once the loop ends it stands on the first of February.
    for (int day = 1; day <= 31; day++, pass(24 * 3600)) {
        Value bonus = ask("loginpresent.php", "t@check&mid@MID");
        EXPECT_EQ(bonus["month"].whole(), 1);
        EXPECT_EQ(bonus["day"].whole(), day);
        EXPECT_TRUE(bonus.has("present")) << day;
    }
    Value bonus = ask("loginpresent.php", "t@check&mid@MID");
    EXPECT_EQ(bonus["month"].whole(), 2);
    EXPECT_EQ(bonus["day"].whole(), 1);
    EXPECT_LE(bonus["list"].size(), 29u) << "no gift for a day that never comes";
}

TEST_F(TradeTest, AVisitCountsOnceADay) {
    for (int day = 1; day <= 3; day++, pass(24 * 3600)) {
        // Two visits on the same day: the daily count stays at 1, and the lasting one grows by one
        // a day.
        for (int visit = 0; visit < 2; visit++)
            ask("home_main.php", "t@check&mid@MID");
        EXPECT_EQ(ask("dailymission.php", "t@check&mid@MID")["d00"]["now"].whole(), 1);
        EXPECT_EQ(ask("mission.php", "t@check&mid@MID")["m51"]["now"].whole(), day);
    }
}

TEST_F(TradeTest, LaterDaysBringLaterNotices) {
    // The home page and the news page must name the same newest notice.
    auto newest = [&] {
        int told = ask("home_main.php", "t@check&mid@MID")["news"]["id"].whole();
        EXPECT_EQ(ask("news_proc.php", "t@check&mid@MID")["1"]["id"].whole(), told);
        return told;
    };
    int first = newest(), last = first;
    for (int day = 2; day <= 28; day++) {
        pass(24 * 3600);
        last = newest();
    }
    // Not every day needs a new notice; it is enough that the newest one after four weeks is later
    // than the first.
    EXPECT_GT(last, first);
}

TEST_F(TradeTest, NewcomersAreWelcomedOnce) {
    for (int day = 1; day <= 7; day++, pass(24 * 3600))
        EXPECT_TRUE(ask("add_loginpresent.php", "t@check&mid@MID").has("present")) << day;
    // The loop has already moved the clock on to the eighth day, when the welcome is over.
    EXPECT_FALSE(ask("add_loginpresent.php", "t@check&mid@MID").has("present"));
}
