/*
 * Checks the list of purchasable packs, the record of unfinished transactions kept on the device,
 * and the question put to minors before a purchase. The test plays the server by answering
 * captured requests, and reads results from game.IAP_DATA, the small files and the number of open
 * alerts.
 */
#include "ui/purchase_notice.h"

#include "engine/system.h"
#include "shell/game_state.h"
#include "shell/setting.h"
#include "shell/small_files.h"
#include "tests/faults.h"
#include "tests/ui/toolkit.h"

namespace {

class Purchases : public Toolkit {
protected:
    // The settings are shared state that outlives the fixture, so a flag switched on by one test
    // must not reach the next.
    ~Purchases() override { setting().iapDataCheckFlag = false; }

    // The buttons stand side by side at the alert's lower edge, wherever its text puts that.
    void answer(bool yes) {
        // Taps upwards in steps of 20 points, at most 23 times from 460 to 20, and stops once no
        // alert is open. Yes is on the right, no on the left.
        for (double y = 460; openAlerts() && y > 0; y -= 20)
            tap(yes ? 220 : 100, y);
        frames(10);
    }
};

}  // namespace

TEST_F(Purchases, ThePacksAreAskedForOnce) {
    int done = 0;
    auto load = [&] { getIapData([&] { done++; }); };
    load();
    EXPECT_EQ(done, 0);
    request("check").answer(R"({"shop":[{"id":"3","addQty":9},{"id":4}]})");
    EXPECT_EQ(game.IAP_DATA->size(), 2u);
    // The quantity in the reply is 9 but the stored one is 0, so the server's value is not taken
    // over. The id given as the text "3" is found under the number 3.
    EXPECT_EQ((*game.IAP_DATA)[3]["addQty"], Value(0));
    // Answered from memory: the callback runs at once and no second request goes out.
    load();
    EXPECT_EQ(done, 2);
    EXPECT_EQ(requests.size(), 1u);

    // Forgetting the list forces a new request. A reply without a shop still ends in the callback,
    // with an empty list instead of none.
    game.IAP_DATA.reset();
    load();
    request("check").answer(R"({"text":["休業中"]})");
    EXPECT_EQ(done, 3);
    EXPECT_TRUE(game.IAP_DATA->empty());
}

TEST_F(Purchases, ATransactionWaitsOnTheDeviceUntilItIsRecorded) {
    mayReport("damaged list of purchases");
    auto transaction = [](const char* identifier, int receipt) {
        return Value::object({{"identifier", identifier}, {"receipt", receipt}});
    };
    saveIapData(transaction("a", 1));
    EXPECT_EQ(dataLoadSys("idata"), "");  // switched off

    setting().iapDataCheckFlag = true;
    // Text that cannot be parsed is moved to idata_damaged and a new list begins. In that list the
    // second "a" replaces the first, "b" is deleted again, and deleting the unknown "c" changes
    // nothing.
    dataSaveSys("idata", "{damaged");
    saveIapData(transaction("a", 1));
    saveIapData(transaction("a", 2));
    saveIapData(transaction("b", 3));
    deleteIapData(transaction("b", 3));
    deleteIapData(transaction("c", 4));
    EXPECT_EQ(Value::parse(dataLoadSys("idata")), Value::object({{"a", transaction("a", 2)}}));
    EXPECT_EQ(dataLoadSys("idata_damaged"), "{damaged");
}

TEST_F(Purchases, MinorsAreAskedUntilTheyHaveSeenEnough) {
    int refusals = 0;
    auto ask = [&] {
        iapFirstCheck(1, [&] { refusals++; });
        frames(2);
    };
    ask();
    answer(false);
    EXPECT_EQ(refusals, 1);
    // A yes leads to a second alert, which asks whether to show the question again. Yes there
    // keeps it for the next purchase; no silences it, so the last ask() opens nothing and refusals
    // stays at 1.
    for (bool showAgain : {true, false}) {
        ask();
        answer(true);
        answer(showAgain);
        EXPECT_EQ(openAlerts(), 0);
    }
    ask();
    EXPECT_EQ(openAlerts(), 0);
    EXPECT_EQ(refusals, 1);
}
