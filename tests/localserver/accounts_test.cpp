/*
 * Lets simulated devices talk to the server to check who may reach an account: after a restart,
 * with a foreign number, or with a takeover code and password. The fixture's `player` owns the
 * account at stake, and further devices, each with its own identity, play the strangers. Requests
 * speak for whatever number stands in a device's `account`, which follows from its login, so a
 * test poses as somebody else by overwriting that field afterwards.
 */
#include "tests/localserver/device.h"

using AccountsTest = ServerTest;

TEST_F(AccountsTest, DeviceKeepsItsAccountOverARestart) {
    int account = player.account;
    ASSERT_GT(account, 0);
    restart();
    // Nothing but the identity string ties this new object to `player`, so the same number can
    // only come from what the server kept.
    RemoteDevice again(server, "000000000001-1700000000");
    again.login();
    EXPECT_EQ(again.account, account);
    EXPECT_EQ(again.send("init.php", "proc@init&mid@MID"), "EXIST");
}

TEST_F(AccountsTest, OnlyTheServersOwnerReadsTheIdentities) {
    using std::filesystem::perms;
    // SQLite's write-ahead log holds recent rows as well, so closing the main file alone would not
    // do. A missing file fails too: its permissions are perms::unknown, which has all these bits
    // set.
    for (const char* file : {"players", "players-wal"})
        EXPECT_EQ(std::filesystem::status(folder / "state" / file).permissions() &
                      (perms::group_all | perms::others_all),
                  perms::none)
            << file;
}

TEST_F(AccountsTest, NobodyActsOrReadsForSomebodyElse) {
    RemoteDevice thief(server, "000000000002-1700000000");
    thief.login();
    // The thief's own number is kept to show at the end that the same device is served again under
    // it.
    int own = std::exchange(thief.account, player.account);
    EXPECT_EQ(thief.status()["result"].text(""), "error");
    EXPECT_FALSE(thief.status().has("money"));
    EXPECT_EQ(thief.read("ids", "`id`=" + std::to_string(player.account)), "NoData");
    EXPECT_EQ(thief.read("ids", "`oudid` LIKE '" + player.identity() + "'"), "NoData");
    EXPECT_EQ(thief.write("ids", std::to_string(player.account), "first=5"), "error");
    EXPECT_EQ(thief.write("ids", std::to_string(player.account), "oudid=stolen-identity;first=5"), "error");
    EXPECT_EQ(
        thief.write("products", "", "mid=" + std::to_string(player.account) + ";pid=p;inappid=1;case=1"),
        "error");
    thief.account = own;
    EXPECT_EQ(thief.status()["result"].text(""), "OK");

    RemoteDevice unknown(server, "000000000003-1700000000");
    unknown.account = player.account;
    EXPECT_EQ(unknown.status()["result"].text(""), "error");
    EXPECT_GT(std::stoll(unknown.send("dbioa.php", "getTime")), 0);
}

TEST_F(AccountsTest, TakeoverMovesTheAccountOnce) {
    std::string code = player.ask("inheriting.php", "t@check&mid@MID")["code"].text("");
    ASSERT_EQ(code.size(), 8u);
    EXPECT_EQ(player.ask("inheriting.php", "t@passSet&mid@MID&pass@")["result"].text(""), "error");
    EXPECT_EQ(player.ask("inheriting.php", "t@passSet&mid@MID&pass@abc123")["result"].text(""), "OK");

    RemoteDevice second(server, "000000000002-1700000000");
    second.login();
    std::string wanted = "`code` LIKE '" + code + "' AND `pass` LIKE '";
    EXPECT_EQ(second.read("ids", wanted + "abc124'"), "NoData");
    // In LIKE a % matches any text, so a wildcard taken at its word would hand out somebody's row
    // without code or password.
    EXPECT_EQ(second.read("ids", "`code` LIKE '%' AND `pass` LIKE '%'"), "NoData");
    Value row = Value::parse(second.read("ids", wanted + "abc123'"));
    EXPECT_EQ(row["id"].whole(), player.account);
    EXPECT_EQ(row["oudid"].text(""), "") << "the identity would open the account for ever";
    EXPECT_EQ(row["pass"].text(""), "abc123");

    RemoteDevice moved(server, "000000000009-1700000500");
    std::string takeover = "oudid=" + moved.identity() + ";code=;pass=;first=1700000500";
    EXPECT_EQ(second.write("ids", row["id"].text(""), takeover), "UPDATE");
    // Repeating the same takeover must succeed, while one with a different identity is refused
    // below.
    EXPECT_EQ(second.write("ids", row["id"].text(""), takeover), "UPDATE") << "the answer was lost";
    moved.login();
    EXPECT_EQ(moved.account, player.account);
    EXPECT_EQ(second.read("ids", wanted + "abc123'"), "NoData") << "the pair is used up";
    RemoteDevice another(server, "000000000010-1700000500");
    EXPECT_EQ(second.write("ids", row["id"].text(""), "oudid=" + another.identity() + ";first=1"), "error");

    EXPECT_TRUE(player.status().has("messe")) << "the first device is told";
    player.login();
    EXPECT_NE(player.account, moved.account);
}

TEST_F(AccountsTest, ANewPasswordShutsOutWhoeverKnewTheOldOne) {
    std::string code = player.ask("inheriting.php", "t@check&mid@MID")["code"].text("");
    player.ask("inheriting.php", "t@passSet&mid@MID&pass@abc123");
    RemoteDevice second(server, "000000000002-1700000000");
    second.login();
    EXPECT_NE(second.read("ids", "`code` LIKE '" + code + "' AND `pass` LIKE 'abc123'"), "NoData");
    player.ask("inheriting.php", "t@passSet&mid@MID&pass@def456");
    // The pair was right when it was read; the change of password since then must make that
    // knowledge worthless.
    EXPECT_EQ(second.write("ids", std::to_string(player.account), "oudid=another-identity;first=1"), "error");
}
