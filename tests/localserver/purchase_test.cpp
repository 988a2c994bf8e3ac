#include "tests/localserver/device.h"

using PurchaseTest = ServerTest;

TEST_F(PurchaseTest, ReceiptIsCreditedOnce) {
    int before = player.status()["gem"].whole();
    std::string receipt = "mid=" + std::to_string(player.account) + ";pid=order-1;inappid=1;case=1;state=10";
    EXPECT_EQ(player.write("products", "", receipt), "INSERT");
    EXPECT_EQ(player.write("products", "", receipt), "INSERT");
    int gems = player.ask("gemshop.php", "t@recheck&mid@MID&inappid@1&device@iOS")["gem"].whole();
    EXPECT_EQ(gems, 200);
    EXPECT_EQ(player.status()["gem"].whole(), before + gems);
    EXPECT_FALSE(player.ask("gemshop.php", "t@recheck&mid@MID&device@iOS").has("gem"));
    player.write("products", "", receipt);
    EXPECT_FALSE(player.ask("gemshop.php", "t@recheck&mid@MID&device@iOS").has("gem"));
    EXPECT_EQ(player.ask("gemshop.php", "t@check&mid@MID")["shop"][0]["totalGem"].whole(), 100)
        << "the first purchase's bonus is gone";
}
