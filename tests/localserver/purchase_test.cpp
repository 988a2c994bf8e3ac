#include "tests/localserver/device.h"

using PurchaseTest = ServerTest;

TEST_F(PurchaseTest, ReceiptIsCreditedOnce) {
    int before = player.status()["gem"].whole();
    std::string receipt = "mid=" + std::to_string(player.account) + ";pid=order-1;inappid=1;case=1;state=10";
    EXPECT_EQ(player.write("products", "", receipt), "INSERT");
    EXPECT_EQ(player.write("products", "", receipt), "UPDATE");
    int gems = player.ask("gemshop.php", "t@recheck&mid@MID&inappid@1&device@iOS")["gem"].whole();
    EXPECT_EQ(gems, 200);
    EXPECT_EQ(player.status()["gem"].whole(), before + gems);
    EXPECT_FALSE(player.ask("gemshop.php", "t@recheck&mid@MID&device@iOS").has("gem"));
    player.write("products", "", receipt);
    EXPECT_FALSE(player.ask("gemshop.php", "t@recheck&mid@MID&device@iOS").has("gem"));
    EXPECT_EQ(player.ask("gemshop.php", "t@check&mid@MID")["shop"][0]["totalGem"].whole(), 100)
        << "the first purchase's bonus is gone";
}

TEST_F(PurchaseTest, OnlyWhatIsPaidIsCredited) {
    std::string row = "mid=" + std::to_string(player.account) + ";pid=order-2;inappid=1;case=1;data=";
    auto receipt = [](const char* state) {
        return "%7B%22productId%22%3A%22app.velmora.gem.2%22%2C%22purchaseState%22%3A" + std::string(state) +
               "%7D";
    };
    auto credited = [&] {
        return player.ask("gemshop.php", "t@recheck&mid@MID&device@Google")["gem"].whole();
    };
    player.write("products", "", row + receipt("2"));
    EXPECT_EQ(credited(), 0) << "the money hasn't come yet";
    player.write("products", "", row + receipt("0"));
    EXPECT_EQ(credited(), 620) << "the pack of the receipt, not that of the client, with the first bonus";
    player.write("products", "", "mid=" + std::to_string(player.account) + ";pid=order-3;inappid=9;case=1");
    EXPECT_EQ(credited(), 0);
    for (int i = 4; i < 6; i++)
        player.write("products", "",
                     "mid=" + std::to_string(player.account) + ";pid=order-" + std::to_string(i) +
                         ";inappid=6;case=1");
    EXPECT_EQ(credited(), 1200) << "who paid twice gets twice, though the shop offers it once";
}
