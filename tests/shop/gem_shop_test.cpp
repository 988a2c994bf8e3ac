// Gems for money, by touch: whatever breaks between the tap and the gems, they come, and come once.
#include "engine/database.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/network.h"
#include "localserver/server.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/view.h"
#include "shop/gem_pack.h"
#include "shop/purchase.h"
#include "shop/receipts.h"
#include "shop/store_info.h"
#include "tests/harness.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/purchase_notice.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

// Buys gems through a Harness whose documents and server state lie in a folder of the test's own,
// so that start() can end the program and begin again with both kept. The constructor leaves the
// player at home, with the shop closed and the question of age answered. Most tests take gems(),
// disturb a purchase somewhere between choosePack() and the credit, and compare gems() again. The
// pack used most brings 100 gems, and 100 more the first time.
class GemShop : public testing::Test {
protected:
    GemShop() {
        std::filesystem::remove_all(folder_);
        std::filesystem::create_directories(folder_ / "server");
        start();
        tapHeader();
        tap("button_yes");  // old enough; asked once
        tap("batu");
    }
    ~GemShop() override {
        player.reset();
        std::filesystem::remove_all(folder_);
    }

    // The program ends as it stands, and begins anew on the same device.
    void start() {
        // The old program must be gone before the new one opens the same files.
        player.reset();
        player = std::make_unique<Harness>(
            Harness::Options{.documents = folder_ / "documents", .serverState = folder_ / "server"});
        game.FIRST_START_NEWS_CHECK = true;  // no greetings
        ASSERT_EQ(player->comeHome(), "mode_home");
        player->frames(60);
    }
    void order(const std::string& json) { player->server().order(Value::parse(json)); }
    // Waits for the text and for it to come to rest. Tests that must act at an exact moment call
    // player->tap() instead, which runs none of these frames first.
    void tap(const std::string& text) {
        EXPECT_TRUE(player->until([&] { return player->sees(text); }, 300)) << text;
        player->frames(20);  // it has stopped moving
        player->tap(text);
        player->frames(20);
    }
    void tapHeader() {
        player->tapAt(155, 18);
        EXPECT_TRUE(player->untilText("ジェイルの購入", 300));
        player->frames(30);
    }
    // Too hard for him; what follows is the offer of a second breath.
    void loseAFight(int gems) {
        // The balance is set on the server before the battle opens, so the offer at its end names
        // this number.
        order(R"({"order":"player","set":{"notes":{"stages":{"244":3}},"gemfree":)" + std::to_string(gems) +
              "}}");
        player->open("mode_battle", Value::parse(R"({"mode":"campaign","cid":"251","referencePt":"campaign",
                                                     "endScene":"mode_home","endScenePost":{}})"));
        player->frames(60);
        player->tap("skip");
        player->frames(60);
        player->tap("AUTO");
    }
    // As far as the question of the store.
    void choosePack(const std::string& picture = "gem1") {
        // Stopping at the question lets a test disturb the payment alone, after the shop has
        // opened normally.
        tapHeader();
        tap(picture);
        player->frames(20);
        tap("購入");
        EXPECT_TRUE(player->sees("支払う"));
    }
    void pay() {
        choosePack();
        // No frames run after this tap, so a caller can count them from the payment on.
        EXPECT_TRUE(player->tap("支払う"));
    }
    // The store has the money, and the game has not heard of it.
    StoreTransaction payOutside() {
        // The purchase goes straight to the server, past the game's own store code. The answer is
        // turned into the transaction that the store would have reported, for keepReceipt() to
        // take.
        const std::string pack = "app.velmora.gem.1";
        Value paid =
            Value::parse(player->server()
                             .answer({.path = "/store/purchase",
                                      .body = R"({"buyer":"x","nonce":"1","product":")" + pack + R"("})"})
                             .body)["transactions"][0];
        return {"purchased", pack, paid["identifier"].text(""), paid["receipt"].text(""),
                paid["signature"].text("")};
    }
    void settle() {
        player->until([] { return openRequests() == 0; });
        player->frames(5);
    }
    // What the server says, after the credit that every home entry asks for.
    double gems() {
        // Reading the balance also credits what is still owed. The recheck has to be answered
        // before setTopValue() asks, or the number would be the one from before the credit.
        settle();
        getDBdata(scriptURL("gemshop.php"), command("recheck", {{"device", "Google"}}),
                  [](const ReplyEvent&) {});
        settle();
        setTopValue();
        settle();
        return game.GEM;
    }

    std::filesystem::path serverState() const { return folder_ / "server"; }

    std::unique_ptr<Harness> player;

private:
    // The process number keeps test programs that run side by side apart. The destructor drops
    // player first, so nobody uses the folder when it is removed.
    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("gem_shop_" + std::to_string(getpid()));
};

}  // namespace

TEST_F(GemShop, APackBringsItsGemsAndTheShopOpensAnew) {
    double before = game.GEM;
    pay();
    EXPECT_TRUE(player->untilText("ジェイル ＋200個", 300));
    EXPECT_FALSE(isDeedUnderWay()) << "also when a party's end takes this message away";
    tap("button_yes");
    EXPECT_TRUE(player->untilText("総計 100個", 300)) << "the first purchase's bonus is gone";
    // 100 for the pack and 100 for the first purchase; the shop that opened anew promises only
    // 100.
    EXPECT_EQ(game.GEM, before + 200);
    EXPECT_EQ(gems(), before + 200);
}

TEST_F(GemShop, ASecondPackIsToldWithItsOwnGemsThoughTheFirstAnswerWasLost) {
    double before = gems();
    player->server().fail({.requests = 100, .only = "t@recheck", .carriedOut = true});
    pay();
    EXPECT_TRUE(player->untilText("ジェイルはホームで届きます", 600));
    player->server().fail({.requests = 0});
    tap("button_yes");
    tap("batu");
    pay();
    // The message tells of 100 and not of 300, although both credits are in the balance below.
    EXPECT_TRUE(player->untilText("ジェイル ＋100個", 300))
        << "the first one's bonus was in the first answer";
    EXPECT_EQ(gems(), before + 200 + 100);
}

TEST_F(GemShop, AKilledPurchaseIsCreditedOnce) {
    // The program ends this many frames after the tap, 0 being before the payment has had a single
    // frame.
    for (int frames : {0, 1, 2, 3, 4, 6, 10}) {
        double before = gems();
        pay();
        player->frames(frames);
        start();
        double gained = gems() - before;
        // The first purchase that is credited brings 200, later ones 100, so both pass. A lost
        // payment would show as 0.
        EXPECT_TRUE(gained == 100 || gained == 200) << frames << " frames: " << gained;
    }
}

TEST_F(GemShop, LostAnswersLoseNoPayment) {
    for (const char* request :
         {"/store/purchase", "/store/finish", "/store/consume", "storeCheckStart", "products", "recheck"}) {
        double before = gems();
        choosePack();
        // Set only when the store's question stands, so the shop itself opens undisturbed. Each
        // round loses the answers of another step, though the server has carried that step out.
        player->server().fail({.requests = 100, .only = request, .carriedOut = true});
        player->tap("支払う");
        player->frames(600);
        player->server().fail({.requests = 0});
        start();
        start();
        double gained = gems() - before;
        EXPECT_TRUE(gained == 100 || gained == 200) << request << ": " << gained;
    }
}

TEST_F(GemShop, TheStoreMayAnswerAsItLikes) {
    struct Case {
        const char *outcome, *words;
        double gems;
    };
    // The rounds share one player and their order matters. The unpaid purchase is the first that
    // can still succeed and holds the bonus, so "twice" after it brings 100, and a payment
    // reported two times is credited once.
    const Case cases[] = {
        {"cancelled", "購入をキャンセルしました", 0}, {"revoked", "購入をキャンセルしました", 0},
        {"failed", "購入処理に失敗しました", 0},      {"refunded", "購入処理に失敗しました", 0},
        {"unpaid", "お支払いを待っています", 0},      {"twice", "ジェイル ＋100個", 100}};
    for (const Case& each : cases) {
        double before = gems();
        order(R"({"order":"store","next":")" + std::string(each.outcome) + R"("})");
        pay();
        EXPECT_TRUE(player->untilText(each.words, 300)) << each.outcome;
        EXPECT_EQ(gems(), before + each.gems) << each.outcome;
        // A new start must not bring late gems for a purchase that failed, nor the same ones
        // again.
        start();
        EXPECT_EQ(gems(), before + each.gems) << each.outcome;
    }
    double before = gems();
    // The money for the unpaid round arrives now, after the 100 of "twice", and still brings 100 +
    // 100.
    order(R"({"order":"store","pay":true})");
    EXPECT_EQ(gems(), before + 200) << "what was unpaid has been paid, with the bonus of the first purchase";
}

TEST_F(GemShop, TheHomeTellsOfGemsThatCameLate) {
    double before = game.GEM;
    order(R"({"order":"store","next":"unpaid"})");
    pay();
    EXPECT_TRUE(player->untilText("お支払いを待っています", 300));
    // The payment goes through on the server's side only; the game learns of it when the home
    // opens.
    order(R"({"order":"store","pay":true})");
    player->open("mode_home");
    EXPECT_TRUE(player->untilText("未受け取り分のジェイルを受け取りました\nジェイル ＋200", 300));
    settle();
    EXPECT_EQ(game.GEM, before + 200) << "in the header, too";
}

// Without a new start: he has read that they come, or even that he paid nothing.
TEST_F(GemShop, GemsThatASlipHeldUpComeWithTheNextHome) {
    struct Case {
        LocalServer::Fault slip;
        const char *words, *button;
    };
    // The first slip hides the payment itself, so the player reads that it failed. The others
    // answer the question about products with a broken body or a gateway timeout: there the
    // payment is known and only the gems are late.
    const Case cases[] = {
        {{.requests = 100, .only = "/store/purchase", .carriedOut = true}, "購入処理に失敗しました", "OK"},
        {{.requests = 100, .answer = {.body = "error"}, .only = "table@products"},
         "ジェイルはホームで届きます",
         "button_yes"},
        {{.requests = 100, .answer = {.status = 504}, .only = "table@products"},
         "ジェイルはホームで届きます",
         "button_yes"}};
    for (const Case& each : cases) {
        double before = gems();
        choosePack();
        player->server().fail(each.slip);
        player->tap("支払う");
        EXPECT_TRUE(player->untilText(each.words, 300));
        player->server().fail({.requests = 0});
        tap(each.button);
        player->frames(400);
        player->open("mode_home");
        EXPECT_TRUE(player->untilText("未受け取り分のジェイルを受け取りました", 300)) << each.words;
        tap("button_yes");
        // Only the first round has the bonus, so the test asks for more and not for a fixed
        // number.
        EXPECT_GT(gems(), before);
    }
}

TEST_F(GemShop, WhoTriesAgainWhileTheStoreTellsOfHisPaymentPaysOnce) {
    double before = gems();
    choosePack();
    // Eight requests to the store are carried out without an answer, enough for the first try to
    // look failed. The second try gets as far as the store's question; then the answers pass again
    // and the first payment is reported.
    player->server().fail({.requests = 8, .only = "/store/", .carriedOut = true});
    player->tap("支払う");
    tap("OK");  // it has failed
    tap("購入");
    EXPECT_TRUE(player->sees("支払う"));
    EXPECT_TRUE(player->untilText("ジェイル ＋200個", 400));
    // Nobody tapped this button a second time: the question went away by itself when the payment
    // was found.
    EXPECT_FALSE(player->sees("支払う"));
    EXPECT_EQ(gems(), before + 200);
}

TEST_F(GemShop, WhoPaysUnderAnotherMessageStillReadsWhatHeGot) {
    choosePack();
    // The message about the long pause comes up while the store's question is open, and the
    // payment is then made beneath it.
    player->suspend(3000);
    EXPECT_TRUE(player->untilText("長時間操作が無かったため", 100));
    player->tap("支払う");
    EXPECT_TRUE(player->untilText("ジェイル ＋200個", 100));
}

TEST_F(GemShop, APaymentWaitsForThePlayerWhoMadeIt) {
    StoreTransaction payment = payOutside();
    double before = gems();
    int me = game.AID;
    // The same payment is first noted for somebody else and then for this player. The balance is
    // read once before both rounds, so the first must add 0 and the second 200.
    for (int buyer : {me + 1, me}) {
        game.AID = buyer;
        noteBuyer(payment.productIdentifier);
        // Only the note is made under the other number; the receipt is kept and sent as this
        // player.
        game.AID = me;
        keepReceipt(payment);
        sendReceipts();
        EXPECT_EQ(gems(), before + (buyer == me ? 200 : 0));
    }
}

// The server's people can look into it; should the game learn of the pack, its gems come.
TEST_F(GemShop, APaymentForAnUnknownPackIsTold) {
    StoreTransaction payment = payOutside();
    double before = gems();
    // With another prefix the game does not recognise the pack's name, although the payment is
    // genuine.
    std::string known = std::exchange(setting().productPrefix, "another");
    keepReceipt(payment);
    sendReceipts();
    EXPECT_TRUE(player->untilText("サポートまでお問い合わせください", 100));
    EXPECT_EQ(gems(), before);
    setting().productPrefix = known;
    sendReceipts();
    EXPECT_EQ(gems(), before) << "told once";
    // The receipt was dropped after the message, so it must be kept again. That it now brings 200
    // shows that the server had not counted it as used.
    keepReceipt(payment);
    sendReceipts();
    EXPECT_EQ(gems(), before + 200);
}

TEST_F(GemShop, UnfinishedPaymentsAreToldAndSentAgain) {
    double before = gems();
    setting().iapDataCheckFlag = true;
    keepReceipt(payOutside());
    player->open("mode_home");
    EXPECT_TRUE(player->untilText("未完了の決済処理を行います", 300));
    player->frames(30);
    // The notice waits for a touch before the payment is sent.
    player->tapAt(160, 240);
    EXPECT_TRUE(player->untilText("未受け取り分のジェイルを受け取りました\nジェイル ＋200", 300));
    EXPECT_TRUE(pendingReceipts().empty());
    setting().iapDataCheckFlag = false;
    EXPECT_EQ(gems(), before + 200);
    auto log = Database::open(serverState() / "players")->rows("SELECT * FROM logs");
    // One row in the log means one credit, and its balance afterwards must agree with what the
    // game shows.
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0]["after"].whole(), before + 200);
}

// In the simulator everything but the money is there; a test build elsewhere asks no store at all.
TEST_F(GemShop, DevelopersPayNothingAndGetNothing) {
    double before = gems();
    bool isLoaded = false, isRecorded = false;
    // The packs must be loaded before iapFunc() can be asked for one by its number.
    getIapData([&] { isLoaded = true; });
    settle();
    ASSERT_TRUE(isLoaded);
    setting().debug = setting().iapTest = true;
    // In the simulator the message names the product; on another device it names the 100 gems.
    // Both must call back, end the deed and leave the balance as it was.
    for (auto [isSimulator, words] :
         {std::pair{true, "(app.velmora.gem.2)を購入しました"}, {false, "ジェイルを100ｺ購入します"}}) {
        setDevice({.simulator = isSimulator});
        View& home = *findView("mode_home");
        auto button = makeGeneralButton(home.windowGroup, "image/ui/button/button_b.png", 160, 240, "buy");
        isRecorded = false;
        iapFunc(home, button, 2, [&](bool, const Deed&) {
            isRecorded = true;
            gameMaster().nowLoading->stopFunc();
        });
        tap("buy");
        EXPECT_TRUE(player->sees(words));
        // The two windows spell their button differently: the simulator's has full-width letters.
        tap(isSimulator ? "ＯＫ" : "OK");
        settle();
        EXPECT_TRUE(isRecorded);
        EXPECT_FALSE(isDeedUnderWay());
        // The next round makes a button with the same text, and tap() must find only that one.
        button->remove();
    }
    setting().debug = setting().iapTest = false;
    setDevice({});
    EXPECT_EQ(gems(), before);
}

// A folder of the same name stands for a device without room.
TEST_F(GemShop, ADeviceWithoutRoomLosesNoPayment) {
    double before = gems();
    auto receipts = folders().documents / "receipts";
    std::filesystem::remove(receipts);
    // The folder is not empty, so it can be neither written as a file nor removed by a simple
    // delete.
    std::filesystem::create_directories(receipts / "in the way");
    pay();
    EXPECT_TRUE(player->untilText("ジェイル ＋200個", 300));
    std::filesystem::remove_all(receipts);
    start();
    // Still 200 after a new start: the payment that could not be written down is not credited
    // again.
    EXPECT_EQ(gems(), before + 200);
    pay();
    EXPECT_TRUE(player->untilText("ジェイル ＋100個", 300)) << "the store has finished the first one";
}

// Another pack's report is no answer to this purchase, and its gems come all the same.
TEST_F(GemShop, APaymentOfAnotherPackIsKeptApart) {
    double before = gems();
    order(R"({"order":"store","next":"another"})");
    choosePack("gem2");
    player->tap("支払う");
    EXPECT_TRUE(player->untilText("ジェイル ＋620個", 300));
    // 620 for the chosen pack, which alone is named in the message, and 100 for the one reported
    // in between.
    EXPECT_EQ(gems(), before + 620 + 100);
}

TEST_F(GemShop, ASilentStoreGivesTheGameBack) {
    double before = gems();
    order(R"({"order":"store","next":"silent"})");
    pay();
    // Up to 6000 frames, 100 seconds at 60 a second, are allowed for the game to give up waiting.
    EXPECT_TRUE(player->untilText("ただいま回線が込み合っています", 60 * 100));
    start();
    EXPECT_EQ(gems(), before + 200) << "it has told of the payment at the next start";
}

// A party sets out, or is dissolved, while the store still thinks.
TEST_F(GemShop, ASilentStoreHoldsUpNothingOnTheNextScreen) {
    // One look soon after the payment and one after 4200 frames, when the wait has lasted much
    // longer.
    for (int seconds : {1, 70}) {
        order(R"({"order":"store","next":"silent"})");
        pay();
        player->frames(60 * seconds);
        player->open(player->view() == "mode_home" ? "mode_kingdom" : "mode_home");
        EXPECT_FALSE(isDeedUnderWay()) << "after " << seconds << " s";
        start();
        tap("button_yes");  // the gems have come
    }
}

TEST_F(GemShop, AnOfferThatHasEndedCanNotBeBought) {
    choosePack("gem6");
    player->tap("やめる");
    tap("OK");
    // Bought on another device meanwhile.
    order(R"({"order":"player","set":{"notes":{"packsBought":{"6":1}}}})");
    tap("キャンセル");
    // The list on the screen is still the old one, so the pack can be tapped; the refusal comes
    // after the server is asked, and then the pack leaves the list.
    tap("gem6");
    EXPECT_TRUE(player->untilText("この商品の販売は終了しました", 200));
    player->frames(30);
    EXPECT_FALSE(player->sees("灯守の旅立ちパック"));
}

TEST_F(GemShop, StaminaIsFilledAtThePriceThatWasNamed) {
    // 50 gems buy 60 of stamina: 3 becomes 63, and nothing is left.
    order(R"({"order":"player","set":{"gem":0,"gemfree":50,"stamina":3}})");
    setTopValue();
    settle();
    player->tapAt(262, 18);
    tap("OK");
    EXPECT_TRUE(player->untilText("スタミナを60回復しました", 100));
    EXPECT_EQ(game.STAMINA, 63);
    EXPECT_EQ(game.GEM, 0);

    player->frames(60);
    // The game believes in 500 while the server has 0. It lets the player ask, is refused, and
    // takes over the server's number.
    game.GEM = 500;  // spent elsewhere, and not heard of here
    player->tapAt(262, 18);
    tap("OK");
    EXPECT_TRUE(player->untilText("ジェイルが足りません", 100));
    settle();
    EXPECT_EQ(game.GEM, 0) << "the true balance";
    tap("button_yes");
    EXPECT_TRUE(player->untilText("ジェイルの購入", 100));
}

TEST_F(GemShop, AnOfferOfStaminaThatComesLateHidesNoWords) {
    // The answer to the stamina question is held back and then fails, so it arrives when the
    // message about the pause is already up. That message must stay readable.
    order(R"({"order":"fail","requests":1,"status":-1,"delay":500,"only":"p@check"})");
    player->tapAt(262, 18);
    player->frames(10);
    player->suspend(3000);
    player->frames(120);
    EXPECT_TRUE(player->sees("長時間操作が無かったため"));
}

TEST_F(GemShop, WhoMayNotBuyIsTold) {
    order(R"({"order":"store","forbidden":true})");
    // The store is started again so that the game hears of the ban.
    services.startStore();
    double before = gems();
    tapHeader();
    tap("gem1");
    tap("購入");
    EXPECT_TRUE(player->sees("年齢制限などにより"));
    tap("OK");
    tap("OK");
    EXPECT_FALSE(isDeedUnderWay());
    EXPECT_EQ(gems(), before);
}

TEST_F(GemShop, AFightGoesOnWithGemsJustBought) {
    // With no gems, agreeing to the second breath leads to the shop, and after the purchase back
    // to the same offer, now with 200.
    loseAFight(0);
    ASSERT_TRUE(player->untilText("復活しますか", 20000));
    player->tapAt(160, 180);
    player->frames(20);
    EXPECT_TRUE(player->sees("復活しますか")) << "he was still tapping for the fight";
    tap("button_yes");
    tap("gem1");
    tap("購入");
    tap("支払う");
    tap("button_yes");
    EXPECT_TRUE(player->untilText("現在の所持数 200個", 200));
    tap("button_yes");
    player->frames(120);
    EXPECT_TRUE(player->sees("HP") || player->sees("AUTO"));
    EXPECT_FALSE(player->sees("復活しますか"));
}

TEST_F(GemShop, WhoseGemsAreGoneMeanwhileHearsSoAndCanGiveUp) {
    loseAFight(300);
    ASSERT_TRUE(player->untilText("現在の所持数 300個", 20000));
    // The offer on the screen still names 300. Agreeing fails at the server, and the offer comes
    // back with the true 0.
    order(R"({"order":"player","set":{"gem":0,"gemfree":0}})");
    tap("button_yes");
    ASSERT_TRUE(player->untilText("ネットワークエラー"));
    player->frames(30);
    player->tapAt(160, 240);
    ASSERT_TRUE(player->untilText("現在の所持数 0個"));
    tap("button_no");
    // Giving up is asked once more before the fight counts as lost.
    tap("button_yes");
    EXPECT_TRUE(player->untilText("Lose"));
}

TEST_F(GemShop, APackSaysWhatItBringsAndCosts) {
    struct Case {
        const char *pack, *rowPrice, *lastLabel, *lastValue;
    };
    // Each pack is checked by its last line, so the table also fixes their order: a bonus follows
    // the base, and fixed text follows both. No price means free, "-" not for sale. In the last
    // case the pack is one the store knows, and its 160 replaces the 5 given here.
    const Case cases[] = {
        {R"({"pid":"x","defGem":100,"price":1600})", "価格 ￥1,600", "基本", "ジェイル 100個"},
        {R"({"pid":"x","defGem":100,"bonus":5})", "無料でゲット！", "おまけ", "＋5個"},
        {R"({"pid":"x","firstBonus":9,"price":"-"})", "購入できません", "初回購入特典", "ジェイル 9個"},
        {R"({"pid":"x","dailyBonus":20,"dailyDay":30,"price":1})", "価格 ￥1", "30日間配布", "ジェイル 20個"},
        {R"({"pid":"x","defGem":1,"fixtext":[["中身","ひみつ"]]})", "無料でゲット！", "中身", "ひみつ"},
        {R"({"pid":"app.velmora.gem.1","price":5})", "価格 ￥160", "基本", "ジェイル 0個"},
    };
    for (const Case& each : cases) {
        GemPack pack = GemPack::of(Value::parse(each.pack));
        EXPECT_EQ(pack.rowPrice(), each.rowPrice);
        EXPECT_EQ(pack.lines.back(), std::pair(std::string(each.lastLabel), std::string(each.lastValue)));
    }
}
