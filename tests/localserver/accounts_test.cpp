#include "tests/localserver/device.h"

using AccountsTest = ServerTest;

TEST_F(AccountsTest, NewDeviceGetsAnAccountAndKeepsIt) {
    Device device(*server, "0A1B2C3D-1111-4222-8333-444455556666-1700000000");
    device.login();
    ASSERT_GT(device.account, 0);
    EXPECT_EQ(device.ask("playerdata_proc.php", "t@mainStatus&mid@MID")["stamina"].whole(), 60);
    EXPECT_EQ(device.send("init.php", "proc@init&mid@MID"), "EXIST");
    int account = device.account;
    start();
    Device again(*server, "0A1B2C3D-1111-4222-8333-444455556666-1700000000");
    again.login();
    EXPECT_EQ(again.account, account);
}
