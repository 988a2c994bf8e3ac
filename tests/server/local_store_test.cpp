/*
 * Covers the tables the client keeps on the device: changes to single rows, filling a whole table
 * from the server's answer, and the lookups built on top of them. The tables are open databases in
 * game.LOCALDB, which the helpers and the code under test share. localDBreload answers later
 * through a callback, so tests change rows between the request and settle to see which of the two
 * wins. Master tables are not opened by the fixture; addTable makes them with just the columns a
 * test needs.
 */
#include "server/local_store.h"

#include "engine/database.h"
#include "engine/files.h"
#include "server/loaders.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "tests/faults.h"
#include "tests/server/fake_server.h"

namespace {

class LocalStore : public FakeServer {
protected:
    LocalStore() {
        game.SERVER_NO = 1;
        game.AID = 12;
        for (const char* table : {"items", "equips", "heroes"})
            openLocalTable(table);
    }
    // The database has to be in game.LOCALDB before the rows go in, since insertRow finds it by
    // name.
    void addTable(const std::string& name, const std::string& columns, const std::vector<Value>& rows) {
        game.LOCALDB[name] = Database::open(folders().documents / name);
        game.LOCALDB[name]->run("CREATE TABLE " + name + " (" + columns + ")");
        for (const Value& row : rows)
            insertRow(name, row);
    }
    // What the caller of a rebuild hears.
    std::vector<bool> rebuild(const std::string& table) {
        // A list and not a single flag, so that a callback that is called twice, or never, shows
        // as well.
        std::vector<bool> heard;
        localDBreload(table, [&](bool ok) { heard.push_back(ok); });
        settle();
        EXPECT_FALSE(gm->nowLoading->isShown());
        return heard;
    }
};

Value row(Value::Members members) { return Value::object(std::move(members)); }

}  // namespace

TEST_F(LocalStore, CountsItems) {
    EXPECT_EQ(addItem(7001, 3).afterQty, 3);
    EXPECT_EQ(addItem(7001, -3).afterQty, 0);
    EXPECT_EQ(getDBdataSQLite("items").size(), 1u) << "the row stays";
    EXPECT_FALSE(loadItemData(7001)) << "but none is owned";
    // Taking from an item that has no row gives 0 and writes none.
    EXPECT_EQ(addItem(7002, -1).afterQty, 0);
    EXPECT_TRUE(localRow("items", {{"no = ?", {7002}}}).isAbsent());
    Value change = row({{"add", row({{"no", "35000"}, {"qty", 2}})}});
    EXPECT_EQ(controllLocalDB("items", change)["afterQty"].whole(), 2);
    EXPECT_FALSE(loadItemData(35000)) << "this range is never listed";
}

TEST_F(LocalStore, TakesOverEquipment) {
    // No viewflag and no add_atk come with this piece. The first is filled in as 1, the second as
    // 0; the -1 below would show if it were missing.
    saveEquip(row({{"id", 5}, {"no", 10001}, {"atk", 7}, {"color", 2}, {"words", "of another reply"}}));
    Equip piece = loadEquipsData(5);
    EXPECT_EQ(piece.stats["viewflag"].whole(), 1);
    EXPECT_EQ(piece.stats["add_atk"].whole(-1), 0);
    // A row changes only the fields it names, so the number 10001 stays.
    saveEquip(row({{"id", 5}, {"atk", 9}}));
    EXPECT_EQ(loadEquipsData(5).stat("atk"), 9);
    EXPECT_EQ(loadEquipsData(5).no, 10001);
    saveEquip(row({{"id", 5}, {"viewflag", 0}}));
    EXPECT_EQ(loadEquipsData(5).no, 0) << "sold";
    // A bare number is no row, and nothing is added for it.
    saveEquip(5);
    EXPECT_EQ(getDBdataSQLite("equips").size(), 1u) << "no row";
}

TEST_F(LocalStore, HeroesAreKnownByNumber) {
    insertRow("heroes", row({{"no", 10001}, {"lv", 1}}));
    // The row is found by its "no". Without one, as further down, nothing is saved and the answer
    // is false.
    controllLocalDB("heroes",
                    row({{"save", row({{"no", 10001}, {"equip3view", "2010002"}, {"power", 50}})}}));
    EXPECT_EQ(loadHerosData(10001).face(), "10001-2010002");
    EXPECT_EQ(loadHerosData(10001).power, 50);
    EXPECT_EQ(controllLocalDB("heroes", row({{"save", row({{"power", 1}})}})), Value(false));
    EXPECT_EQ(loadHerosData(10002).no, 0);
}

TEST_F(LocalStore, IsFilledFromTheServer) {
    Value rows = Value::list();
    // Ids run from 1001 to 1450 and numbers from 1 to 450, so a mix-up of the two would show. The
    // quantity is a text and still counts as 2.
    for (int i = 1; i <= 450; i++)
        rows.push(row({{"id", i + 1000}, {"mid", 12}, {"no", i}, {"qty", "2"}}));
    answer(rows.dump());
    EXPECT_EQ(rebuild("items"), std::vector{true});
    EXPECT_EQ(getDBdataSQLite("items").size(), 450u);
    EXPECT_EQ(localRow("items", {{"no = 450"}})["qty"].whole(), 2);
    // The same answer fills the equipment. Unlike saveEquip, a fill adds no viewflag, so the piece
    // is stored but not shown.
    EXPECT_EQ(rebuild("equips"), std::vector{true});
    EXPECT_EQ(loadEquipsData(1450).no, 0) << "without a viewflag it is not shown";
    EXPECT_EQ(localRow("equips", {{"id = 1450"}})["no"].whole(), 450) << "the server's own ids";
}

TEST_F(LocalStore, TwoFillsAtOnceDoubleNothing) {
    answer(R"([{"mid":12,"no":7001,"qty":3}])");
    for (int i = 0; i < 2; i++)
        localDBreload("items", [](bool) {});
    // This one is lost, as the fill that arrives later says 3. Further down the table is opened
    // anew while an answer is on its way: that answer is dropped, so 3 and 1 make 4.
    addItem(7001, 1);
    settle();
    EXPECT_EQ(getDBdataSQLite("items").size(), 1u);
    localDBreload("items", [](bool ok) { EXPECT_FALSE(ok) << "the next login has begun"; });
    openLocalTable("items");
    addItem(7001, 1);
    settle();
    EXPECT_EQ(localRow("items", {{"no = 7001"}})["qty"].whole(), 4)
        << "an answer to an earlier login changes nothing";
}

TEST_F(LocalStore, ASlowAnswerTakesNothingAwayThatCameMeanwhile) {
    reply = [&](const WebRequest&) {
        // The request is already in asked when this runs. The first answer is from before the
        // piece came and lacks it; later ones have it.
        return WebReply{.text = asked.size() == 1 ? "[]" : R"([{"id":8,"no":10002,"viewflag":1}])"};
    };
    localDBreload("equips", {}, false);
    saveEquip(row({{"id", 8}, {"no", 10002}}));
    settle();
    EXPECT_EQ(loadEquipsData(8).no, 10002);
}

TEST_F(LocalStore, TheGameWaitsUntilTheLastOfSeveralTablesIsThere) {
    answer("[]");
    bool isWaiting = false;
    // The second fill starts inside the callback of the first. The loading sign must not go away
    // between the two.
    localDBreload("items", [&](bool) {
        localDBreload("equips");
        isWaiting = gm->nowLoading->isShown();
    });
    settle();
    EXPECT_TRUE(isWaiting);
    EXPECT_FALSE(gm->nowLoading->isShown());
}

TEST_F(LocalStore, ADamagedTableBeginsAnew) {
    mayReport("refused by the database");
    // Lets go of the open databases before the file beneath one of them is overwritten with
    // something that is no database.
    game.LOCALDB.clear();
    writeFile(folders().documents / "server_1/dbdata/items", std::string(5000, '?'));
    openLocalTable("items");
    EXPECT_EQ(addItem(7001, 3).afterQty, 3);
    EXPECT_EQ(getDBdataSQLite("items").size(), 1u);
}

TEST_F(LocalStore, AFailedFillIsNoSuccess) {
    addItem(7001, 3);
    // The last one is a proper list, but its row is empty, and that is a failure too.
    for (const char* text : {"error", "", "NoData", "<html>", R"({"result":"NG"})", "[{}]"}) {
        answer(text);
        EXPECT_EQ(rebuild("items"), std::vector{false}) << text;
    }
    beSilent();
    EXPECT_EQ(rebuild("heroes"), std::vector{false});
}

TEST_F(LocalStore, MastersMaySpeakAnotherLanguage) {
    addTable("itemMasters", "no, name", {row({{"no", 1}, {"name", "剣"}})});
    game.LangMaster = "zHt";
    // The variant's name is that of the table with "_zh" behind it. Until such a table exists, the
    // plain one is read.
    game.APPMASTERS = row({{"langLDB", Value::list({"itemMasters"})}, {"langLDBname", "_zh"}});
    EXPECT_EQ(localRow("itemMasters", {})["name"].text(""), "剣") << "the variant is not here yet";
    addTable("itemMasters_zh", "no, name", {row({{"no", 1}, {"name", "劍"}})});
    EXPECT_EQ(localRow("itemMasters", {})["name"].text(""), "劍");
}

TEST_F(LocalStore, AUniqueSkillOverlaysThatOfTheWeapon) {
    // Weapon 10401 has skill 11 with 10009 laid over it, where only fields with text count. The
    // empty skill1name leaves the first skill to 11, with the picture "11_1". The second becomes
    // "own" with "10009_2", but keeps the description "old". Weapon 10001 names no skill and falls
    // back to the one whose id is its type, 1.
    addTable("itemMasters", "no, type, skillID, skillUID",
             {row({{"no", 10401}, {"type", 1}, {"skillID", 11}, {"skillUID", 10009}}),
              row({{"no", 10001}, {"type", 1}, {"skillID", ""}, {"skillUID", ""}})});
    addTable("skillMasters", "id, skill1name, skill2name, skill2dis",
             {row({{"id", 1}, {"skill1name", "plain"}}),
              row({{"id", 11}, {"skill1name", "first"}, {"skill2name", "second"}, {"skill2dis", "old"}}),
              row({{"id", 10009}, {"skill1name", ""}, {"skill2name", "own"}, {"skill2dis", ""}})});
    Value skills = loadSkillMaster(10401);
    EXPECT_EQ(skills["skill1thum"].text(""), "11_1");
    EXPECT_EQ(skills["skill2thum"].text(""), "10009_2");
    EXPECT_EQ(skills["skill2name"].text(""), "own");
    EXPECT_EQ(skills["skill2dis"].text(""), "old");
    EXPECT_EQ(loadSkillMaster(10001)["skill1name"].text(""), "plain") << "that of its type";
    EXPECT_TRUE(loadSkillMaster(99).isAbsent());
}

TEST_F(LocalStore, ABorrowedSkillHasThePictureOfItsOwner) {
    addTable("itemMasters", "no, type, skillID", {row({{"no", 10007}, {"type", 1}, {"skillID", 20}})});
    // A picture given in the row is kept, here "1_2". Where none is given it is made from the
    // skill's id and the place, as in "20_1".
    addTable("skillMasters", "id, skill1name, skill2name, skill2thum",
             {row({{"id", 20}, {"skill1name", "own"}, {"skill2name", "borrowed"}, {"skill2thum", "1_2"}})});
    Value skills = loadSkillMaster(10007);
    EXPECT_EQ(skills["skill1thum"].text(""), "20_1");
    EXPECT_EQ(skills["skill2thum"].text(""), "1_2");
}
