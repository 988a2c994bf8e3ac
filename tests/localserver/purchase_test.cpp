// Payments as the server sees them: what the platform's store has signed is credited once, and nothing else.
#include "engine/database.h"
#include "tests/faults.h"
#include "tests/localserver/device.h"

namespace {

// Follows a payment along its whole way: the store signs a transaction, the client reports it to
// the products script, and a recheck in the gem shop credits the gems. Reporting alone pays
// nothing; INSERT and UPDATE only tell whether the order was new or known. The fixture plays both
// sides, sending store commands straight to the server and reports through a device, so a test can
// alter, repeat or withhold any step between them.
class PurchaseTest : public ServerTest {
protected:
    // The buyer is the same for everybody, so a purchase belongs to no player's account until
    // somebody reports it.
    Value store(const std::string& command, Value request) {
        request.set("buyer", "somebody");
        return Value::parse(server->answer({.path = "/store/" + command, .body = request.dump()}).body);
    }
    // Pays for that pack, and has it finished.
    Value pay(int pack) {
        std::string product = "app.velmora.gem." + std::to_string(pack);
        // A fresh nonce for each call, so that buying the same pack twice makes two purchases and
        // not a repeat of one.
        Value told = store("purchase", Value::object({{"product", product}, {"nonce", ++purchases_}}));
        store("consume", Value::object({{"ids", Value::list({product})}}));
        // Taken from the answer to the purchase, so its state is the one from before the consume.
        return told["transactions"][0];
    }
    // The report names pack 5 whatever was bought; the receipt has to decide. An order given here
    // replaces the payment's own identifier, and judged is the client's own verdict on the
    // payment.
    std::string tell(RemoteDevice& who, const Value& payment, const std::string& order = "",
                     const std::string& judged = "1") {
        return who.write("products", "",
                         "mid=" + std::to_string(who.account) +
                             ";pid=" + (order.empty() ? payment["identifier"].text("") : order) +
                             ";inappid=5;case=" + judged + ";state=10;data=" + payment["receipt"].text("") +
                             ";sig=" + payment["signature"].text(""));
    }
    std::string tell(const Value& payment, const std::string& order = "") {
        return tell(player, payment, order);
    }
    // What this recheck has credited, not the balance: a second call in a row gives 0.
    int credited() { return player.ask("gemshop.php", "t@recheck&mid@MID&device@Google")["gem"].whole(); }

private:
    int purchases_ = 0;
};

}  // namespace

TEST_F(PurchaseTest, APaymentIsCreditedOnceWhateverIsSent) {
    int before = player.status()["gem"].whole();
    Value payment = pay(1);
    EXPECT_EQ(tell(payment), "INSERT");
    EXPECT_EQ(tell(payment), "UPDATE");
    // Pack 1 holds 100 gems, doubled by the bonus for the first purchase.
    EXPECT_EQ(credited(), 200) << "the pack that was paid, not the one that the client names";
    EXPECT_EQ(credited(), 0);
    EXPECT_EQ(tell(payment), "UPDATE");
    // A receipt is bound to its own order and cannot be reported under another.
    EXPECT_EQ(tell(payment, "another-order"), "error");
    RemoteDevice other{server, "000000000002-1700000000"};
    other.login();
    // Another account reports the same genuine receipt and must get nothing for it.
    tell(other, payment);
    EXPECT_FALSE(other.ask("gemshop.php", "t@recheck&mid@MID&device@Google").has("gem"));
    EXPECT_EQ(credited(), 0);
    EXPECT_EQ(player.status()["gem"].whole(), before + 200);
    EXPECT_EQ(player.ask("gemshop.php", "t@check&mid@MID")["shop"][0]["totalGem"].whole(), 100)
        << "the first purchase's bonus is gone";
}

TEST_F(PurchaseTest, APackThatPromisesNoFirstBonusLeavesItToTheNext) {
    tell(pay(6));
    EXPECT_EQ(credited(), 600);
    tell(pay(5));
    // 7400 gems plus a first bonus of 6000. Pack 6 before it paid a plain 600 and left the bonus
    // unused, while the next pack 5 pays 7400 alone.
    EXPECT_EQ(credited(), 13400);
    tell(pay(5));
    EXPECT_EQ(credited(), 7400);
}

// Whoever pays at a till, or whose gems are late, has read what he will get.
TEST_F(PurchaseTest, ACheapPackMeanwhileLeavesTheFirstBonusToTheOneThatWasBoughtBefore) {
    auto promised = [&] {
        return player.ask("gemshop.php", "t@check&mid@MID")["shop"][0]["totalGem"].whole();
    };
    EXPECT_EQ(promised(), 200);
    // The order must come before the purchase: it makes the store leave the next one unpaid.
    server->order(Value::parse(R"({"order":"store","next":"unpaid"})"));
    tell(pay(5));
    // The bonus is taken as soon as the unpaid pack 5 is reported, so the shop promises 100 from
    // here on, and pack 1 pays just that.
    EXPECT_EQ(promised(), 100);
    tell(pay(1));
    EXPECT_EQ(credited(), 100);
    server->order(Value::parse(R"({"order":"store","pay":true})"));
    // Once the money is there, pack 5 still pays 7400 + 6000, as promised when it was bought.
    EXPECT_EQ(credited(), 13400);
    EXPECT_EQ(promised(), 100);
}

TEST_F(PurchaseTest, NobodyWritesHisOwnReceipts) {
    Value forged = pay(1);
    std::string receipt = forged["receipt"].text("");
    // Both names have five characters, so the receipt keeps its length and form, but the signature
    // was made for gem.1.
    forged.set("receipt", receipt.replace(receipt.find("gem.1"), 5, "gem.5"));
    EXPECT_EQ(tell(forged), "error") << "a dearer pack";
    forged.set("signature", "");
    EXPECT_EQ(tell(forged), "error");
    // Neither receipt nor signature is sent at all.
    EXPECT_EQ(
        player.write("products", "", "mid=" + std::to_string(player.account) + ";pid=x;inappid=5;case=1"),
        "error");
    EXPECT_EQ(credited(), 0);
}

TEST_F(PurchaseTest, APaymentThatTheClientDoubtedAtFirstIsCredited) {
    Value payment = pay(1);
    // The verdict -1 has the order written down without a credit. A later report with 1 has to
    // lift that, and it must come from the same account.
    EXPECT_EQ(tell(player, payment, "", "-1"), "INSERT");
    EXPECT_EQ(credited(), 0);
    RemoteDevice other{server, "000000000002-1700000000"};
    other.login();
    tell(other, payment);
    EXPECT_EQ(credited(), 0) << "nobody else speaks for him";
    EXPECT_EQ(tell(payment), "UPDATE");
    EXPECT_EQ(credited(), 200);
}

TEST_F(PurchaseTest, TheMoneyMustHaveCome) {
    server->order(Value::parse(R"({"order":"store","next":"refunded"})"));
    // Bought without pay(), so this purchase is never consumed; only the refund makes room for the
    // next one of the same pack.
    Value lost = Value::object({{"product", "app.velmora.gem.1"}, {"nonce", "lost"}});
    tell(store("purchase", lost)["transactions"][0]);
    EXPECT_EQ(pay(1)["state"].text(""), "purchased") << "what was taken back can be bought anew";
    server->order(Value::parse(R"({"order":"store","next":"unpaid"})"));
    tell(pay(2));
    // Pack 1 was paid anew but not reported, pack 2 is reported but not paid, and the first was
    // refunded: none of them counts.
    EXPECT_EQ(credited(), 0);
    server->order(Value::parse(R"({"order":"store","pay":true})"));
    EXPECT_EQ(credited(), 620);
    tell(pay(6));
    EXPECT_EQ(pay(6)["state"].text(""), "failed") << "this pack is sold once";
    EXPECT_EQ(credited(), 600);
}

TEST_F(PurchaseTest, TheOtherStoreHasNamesOfItsOwn) {
    Value told = store("purchase", Value::object({{"product", "velmora.01001.tamutest"}, {"nonce", "a"}}));
    EXPECT_EQ(tell(told["transactions"][0]), "INSERT");
    // The same 200 gems as pack 1 under its other name.
    EXPECT_EQ(credited(), 200);
}

// A full disk, a damaged page: what the store could not write down costs nothing.
TEST_F(PurchaseTest, WithoutItsBookTheStoreSellsNothing) {
    mayReport("refused by the database");
    // Opens the server's own database beside it and takes the table away while the server runs.
    Database::open(folder / "state/players")->run("DROP TABLE payments");
    EXPECT_EQ(pay(1)["state"].text(""), "failed");
}
