/*
 * Follows the identity by which a server knows this device: how it is made, kept, taken over from
 * another device and brought along from older files. Each server number has its own files, such as
 * uuid_1 and idsFirst_1, so the tests begin with server 1. The last test moves old database tables
 * into the folder of that server.
 */
#include "engine/database.h"
#include "engine/files.h"
#include "server/device_identity.h"
#include "shell/game_state.h"
#include "shell/small_files.h"
#include "start/old_layout.h"
#include "tests/server/fake_server.h"

#include <regex>

namespace {

class Identity : public FakeServer {
protected:
    Identity() { game.SERVER_NO = 1; }
};

}  // namespace

TEST_F(Identity, IsRandomAndStaysOnItsServer) {
    // A random UUID, version 4, with a dash and a number behind it.
    const std::regex form("[0-9A-F]{8}-[0-9A-F]{4}-4[0-9A-F]{3}-[89AB][0-9A-F]{3}-[0-9A-F]{12}-[0-9]+");
    std::string first = loadIdentity();
    EXPECT_TRUE(std::regex_match(first, form)) << first;
    EXPECT_EQ(loadIdentity(), first);
    auto rights = std::filesystem::status(folders().documents / "uuid_1").permissions();
    // Neither the group nor others may read or change the file.
    EXPECT_EQ(rights & std::filesystem::perms(077), std::filesystem::perms::none);
    game.SERVER_NO = 2;
    EXPECT_NE(loadIdentity(), first);
}

TEST_F(Identity, OfAnOlderVersionHoldsOnAllServers) {
    // The file without a server number is taken as it is and copied to the one of this server.
    dataSaveSys("uuid", "OLD-1");
    EXPECT_EQ(loadIdentity(), "OLD-1");
    EXPECT_EQ(dataLoadSys("uuid_1"), "OLD-1");
}

TEST_F(Identity, SurvivesAnEditorThatAddsALine) {
    std::string identity = loadIdentity();
    dataSaveSys("uuid_1", identity + "\r\n");
    EXPECT_EQ(loadIdentity(), identity);
}

TEST_F(Identity, ATakeoverIsCompleteOnlyOnceItIsKept) {
    ASSERT_TRUE(rememberTakeover({"NEW-2", "77"}));
    // A folder that is not empty stands where the file should go, so writing fails and the
    // takeover has to stay pending.
    std::filesystem::create_directories(folders().documents / "idsFirst_1" / "in the way");
    completeTakeover({"NEW-2", "77"});
    ASSERT_TRUE(pendingTakeover()) << "the next login tries again";
    EXPECT_EQ(pendingTakeover()->first, "77");
    std::filesystem::remove_all(folders().documents / "idsFirst_1");
    completeTakeover(*pendingTakeover());
    EXPECT_FALSE(pendingTakeover());
    EXPECT_EQ(loadIdentity(), "NEW-2");
    EXPECT_EQ(dataLoadSys("idsFirst_1"), "77");
}

TEST_F(Identity, AnUpdateBringsTheOldTablesOverOnce) {
    const auto& documents = folders().documents;
    std::filesystem::create_directories(documents / "localdb");
    // A database without a table in it must not stop the move.
    Database::open(documents / "localdb/parties");
    auto old = Database::open(documents / "localdb/advChecks");
    old->run("CREATE TABLE advChecks (id INTEGER PRIMARY KEY, no INTEGER, flag INTEGER)");
    old->run("INSERT INTO advChecks (no, flag) VALUES (1001, 1), (1002, 0)");
    dataSaveSys("bspd", "3");
    migrateOldLayout();
    auto scenes = [&] {
        return Database::open(documents / "server_1/dbdata/advChecks")->rows("SELECT * FROM advChecks");
    };
    EXPECT_EQ(scenes().size(), 2u);
    EXPECT_EQ(dataLoadSys("bspd", true), "3");
    // This row reaches the old table after the move. Were it moved again, there would be three,
    // and whatever was gained since would be overwritten.
    old->run("INSERT INTO advChecks (no, flag) VALUES (1003, 1)");
    migrateOldLayout();
    EXPECT_EQ(scenes().size(), 2u);
}
