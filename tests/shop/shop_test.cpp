// The shops by touch: buying, new stock, the sale of surplus goods, and what happens when something changed
// elsewhere.
#include "localserver/server.h"
#include "server/loaders.h"
#include "shell/game_state.h"
#include "shop/shop_page.h"
#include "tests/agreement.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

constexpr int copperBar = 25010001;  // good for nothing but selling

// The tests steer two sides: order() changes the local server behind the game's back, while tap()
// and pickProduct() act as the player. Much of what is tested is how the game behaves when the two
// have drifted apart.
class Shops : public testing::Test {
protected:
    void visit(const std::string& post = "{}", Harness::Player owns = {}) {
        owns.flags = "[shop1st]";
        // The default purse fills in only when a test gives none. The flags above are replaced in
        // any case, so a test can't pass its own through here.
        if (owns.set.empty()) owns.set = rich();
        player.play("mode_shop", owns, Value::parse(post));
        player.frames(150);
    }
    static Value rich() {
        return Value::parse(R"({"money":50000,"gemfree":1000,"crusadeCoin":5000,
                                "notes":{"ordeal":{"points":{"201":900,"202":900,"203":900}}}})");
    }
    void order(const std::string& json) { player.server().order(Value::parse(json)); }
    void tap(const std::string& text) {
        // A missing text is recorded as a failure but doesn't stop the test, so later failures may
        // only follow from this one.
        EXPECT_TRUE(player.until([&] { return player.sees(text); }, 200)) << text;
        player.frames(20);  // it has stopped moving
        player.tap(text);
        player.frames(30);
    }
    // The second place of the shelf; the first one offers new stock.
    void pickProduct() {
        player.tapAt(205, 150);
        player.frames(30);
    }

    Harness player;
};

}  // namespace

TEST(ShopDoors, LeadWhereThePostSays) {
    // An unknown page leads to the ordinary store, and so does an ordeal without its ordno. Only
    // with both numbers does the key become ordeal_2_5.
    const std::pair<const char*, const char*> cases[] = {
        {R"({})", "store"},
        {R"({"startPage":"nowhere"})", "store"},
        {R"({"startPage":"ordeal","ordtype":2})", "store"},
        {R"({"startPage":"rareshop"})", "rare"},
        {R"({"startPage":"crusade"})", "crusade"},
        {R"({"startPage":"ordeal","ordtype":2,"ordno":5})", "ordeal_2_5"},
    };
    for (auto [post, key] : cases)
        EXPECT_EQ(ShopDoor::of(Value::parse(post)).key, key) << post;
    ShopDoor festival = ShopDoor::of(Value::parse(R"({"startPage":"ordeal","ordtype":2,"ordno":5})"));
    EXPECT_EQ(festival.addSQL, "&ordtype@2&ordno@5");
    // A tab with a php of its own passes on the parameters of the door it is reached from; a tab
    // without one drops them.
    EXPECT_EQ((ShopTab{.key = "rare", .php = "peddlershop"}.door(festival).addSQL), festival.addSQL);
    EXPECT_EQ((ShopTab{.key = "store"}.door(festival).addSQL), "");
}

TEST(ShopPrices, AreTheFirstThatIsThere) {
    using enum Price::Currency;
    // Zero counts as absent, so the second row skips its gem and takes the coin, whose "7" is read
    // as a number. A row without any price still gives a valid one: 0 gold.
    const std::tuple<const char*, Price::Currency, double> cases[] = {
        {R"({"gem":50,"price":1000})", gem, 50},
        {R"({"gem":0,"coin":"7","point":3})", coin, 7},
        {R"({"point":3,"price":9})", point, 3},
        {R"({"price":1000})", gold, 1000},
        {R"({})", gold, 0},
    };
    for (auto [row, currency, amount] : cases) {
        Price price = Price::of(Value::parse(row));
        EXPECT_EQ(price.currency, currency) << row;
        EXPECT_EQ(price.amount, amount) << row;
    }
}

TEST_F(Shops, EachSellsForItsOwnMoney) {
    order(R"({"order":"seed","seed":3})");
    // Goods may arrive as equipment or as items, and an item may only raise the quantity of a
    // stack already owned. Counting both kinds by piece notices a purchase either way.
    auto pieces = [] {
        std::size_t all = loadEquipsData().size();
        for (const OwnedItem& item : loadItemsData())
            all += std::size_t(item.qty);
        return all;
    };
    for (const char* post : {R"({})", R"({"startPage":"rareshop"})", R"({"startPage":"crusade"})",
                             R"({"startPage":"ordeal","ordtype":2,"ordno":1})"}) {
        Harness::Player owns = {.set = rich()};
        // The rare shop needs its merchant present, so he is given ten more minutes by the
        // device's clock.
        owns.set.member("notes").set("merchantUntil", deviceSeconds() + 600);
        visit(post, owns);
        auto before = pieces();
        double wealth = game.MONEY + game.GEM + game.CRUSADECOIN;
        pickProduct();
        // This one asserts, because without the open product the taps that follow would hit
        // nothing useful.
        ASSERT_TRUE(player.sees("所持数")) << post;
        player.tap("購入");
        EXPECT_TRUE(player.untilText("を購入しました", 100)) << post;
        player.frames(60);
        EXPECT_TRUE(player.sees("購入済み")) << post;
        EXPECT_GT(pieces(), before) << post;
        // The festival shop is recognised by its point icons. It takes points, which aren't part
        // of wealth, so the sum must fall in the other shops and must not fall there.
        bool isFestival = player.sees("icon_evPoint") || player.sees("icon_ev1");
        EXPECT_EQ(game.MONEY + game.GEM + game.CRUSADECOIN < wealth, !isFestival) << post;
    }
}

TEST_F(Shops, NewStockCostsGems) {
    visit();
    tap("商品の更新");
    tap("button_yes");
    EXPECT_TRUE(player.untilText("商品一覧を更新しました", 100));
    // From the 1000 gems of the default purse, new stock takes 20.
    EXPECT_EQ(game.GEM, 980);

    player.frames(200);
    // The game still believes in 980 gems here. Only the refused request tells it about the 5,
    // which is why the balance is checked after the message.
    order(R"({"order":"player","set":{"gemfree":5}})");  // spent elsewhere
    tap("商品の更新");
    tap("button_yes");
    EXPECT_TRUE(player.untilText("ジェイルが足りません", 100));
    player.frames(60);
    EXPECT_EQ(game.GEM, 5) << "the true balance";
    // The same button now answers the offer to buy gems, not the question about new stock.
    tap("button_yes");
    EXPECT_TRUE(player.untilText("ジェイルの購入", 100));
}

TEST_F(Shops, TellByThePlayersClockWhenTheStockChanges) {
    struct Zone {
        explicit Zone(const char* name) {
            // The C library reads TZ again at tzset(), so both the change and its undoing need the
            // call. As the object dies at the end of its scope, the zone doesn't leak into the
            // next round of the loop.
            setenv("TZ", name, 1);
            tzset();
        }
        ~Zone() {
            unsetenv("TZ");
            tzset();
        }
    };
    // POSIX zones count westward: AST4 is four hours behind UTC and JST-9 nine ahead. The visit is
    // at noon in Japan, 03:00 UTC, and the change at 07:00 UTC. In AST it is still 23:00 the day
    // before, so 3:00 is tomorrow.
    for (auto [zone, time] : {std::pair{"UTC0", "本日 7:00"}, {"AST4", "明日 3:00"}}) {
        Zone abroad(zone);
        visit();
        EXPECT_TRUE(player.sees(std::string("更新時間 ") + time)) << zone;
    }
    Zone home("JST-9");
    visit();  // at noon
    EXPECT_TRUE(player.sees("更新時間 本日 16:00"));
    // Five hours on it is 17:00 in Japan, past the change at 16:00, so the next one is tomorrow at
    // 8:00.
    order(R"({"order":"clock","ahead":18000})");
    visit();
    EXPECT_TRUE(player.sees("更新時間 明日 8:00"));
    order(R"({"order":"merchant","for":1800})");
    player.open("mode_shop", Value::parse(R"({"startPage":"rareshop"})"));
    // He leaves 1800 seconds after 17:00. The last digit of the minutes is left open, since some
    // time passes before the page is read.
    EXPECT_TRUE(player.untilText("更新時間 本日 17:3", 200)) << "half past five, when he leaves";
}

TEST_F(Shops, WhatWasSoldMeanwhileIsSaidAndShown) {
    visit();
    pickProduct();
    // The clock moves only after the product was opened, so the purchase asks for something from
    // yesterday's shelf and must cost nothing.
    order(R"({"order":"clock","ahead":86400})");  // other goods are on the shelf now
    player.tap("購入");
    EXPECT_TRUE(player.untilText("商品が入れ替わりました", 100));
    EXPECT_EQ(game.MONEY, 50000);
}

TEST_F(Shops, SurplusGoodsAreOfferedOnceAndSold) {
    // Three bars bring 600, so 200 each, and 50000 becomes 50600 at the end of the test.
    visit("{}", {.items = {{copperBar, 3}}, .set = rich()});
    EXPECT_TRUE(player.sees("インゴットを全て売却しますか？"));
    EXPECT_TRUE(player.sees("+600"));
    tap("button_no");
    tap("商店");
    player.frames(60);
    EXPECT_FALSE(player.sees("売却額")) << "once a visit";
    order(R"({"order":"fail","status":-1,"only":"store.php","delay":4000})");
    // Opening the shop anew counts as another visit, so the offer declined above may come again.
    player.open("mode_shop");
    player.frames(60);
    player.tapAt(190, 13);  // opens the gem shop meanwhile
    tap("button_yes");
    EXPECT_TRUE(player.untilText("売却額", 400));
    tap("button_yes");
    EXPECT_TRUE(player.untilText("売却結果", 100));
    player.frames(60);
    EXPECT_EQ(game.MONEY, 50600);
    EXPECT_FALSE(loadItemData(copperBar));
    tap("OK");
    EXPECT_FALSE(player.sees("売却結果"));
    // The gem shop opened during the sale must still be there once the result is closed.
    EXPECT_TRUE(player.sees("ジェイルの購入"));
}

TEST_F(Shops, AMerchantCalledForLongerStaysForHisHour) {
    visit();
    order(R"({"order":"merchant","for":6000})");
    player.open("mode_shop", Value::parse(R"({"startPage":"rareshop"})"));
    EXPECT_TRUE(player.untilText("閉店まで", 200));
    player.suspend(1800);  // nor does he wait for a player who looks away
    // Called for 6000 seconds, he still stays only 3600. After 1800 of them away, slightly less
    // than 30 minutes remain, hence 29 and some seconds.
    EXPECT_TRUE(player.untilText("閉店まで 29:", 200));
}

TEST_F(Shops, TheMerchantWaitsForHisLastCustomer) {
    Harness::Player owns = {.items = {{copperBar, 3}}, .set = rich()};
    visit("{}", owns);
    order(R"({"order":"merchant","for":8})");
    player.open("mode_shop", Value::parse(R"({"startPage":"rareshop"})"));
    player.frames(120);
    EXPECT_TRUE(player.sees("閉店まで"));
    tap("batu");  // no sale of surplus goods
    pickProduct();
    // These frames outlast his eight seconds while the product is open. He may leave only after it
    // is closed, and the page then returns to the ordinary store.
    player.frames(600);
    EXPECT_TRUE(player.sees("所持数"));
    tap("batu");
    EXPECT_TRUE(player.untilText("旅商人は再び旅に出てしまいました", 200));
    EXPECT_TRUE(player.untilText("商店", 200));
}

TEST_F(Shops, GoodsWhoseAnswerWasLostAreThereOnTheNextScreenWhateverWasBoughtSince) {
    visit();
    // The server carries the purchase out but its answer fails. A hundred failing requests also
    // cover repeated attempts, so the player ends at the network error.
    player.server().fail({.requests = 100, .only = "t@buy", .carriedOut = true});
    pickProduct();
    tap("購入");
    EXPECT_TRUE(player.untilText("ネットワークエラー", 600));
    // Zero requests end the failures, so the second purchase gets its answer. It must not hide
    // that the first is still unknown to the game.
    player.server().fail({.requests = 0});
    tap("batu");
    player.tapAt(205, 235);  // another one
    tap("購入");
    EXPECT_TRUE(player.untilText("を購入しました", 100));
    player.open("mode_home");
    player.frames(100);
    EXPECT_EQ(disagreements(player), std::vector<std::string>());
}
