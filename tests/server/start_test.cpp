// The road from the logo to the home, as a player takes it, on good days and on bad ones.
#include "engine/files.h"
#include "engine/network.h"
#include "engine/sound.h"
#include "engine/system.h"
#include "localserver/server.h"
#include "server/player_story.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "shell/small_files.h"
#include "shop/receipts.h"
#include "tests/faults.h"
#include "tests/harness.h"
#include "tests/monkey.h"
#include "tests/orders.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

const std::string redownloadButton = "データ再DL";  // the title stands once it shows

// Gives each test a folder of its own for the state of one server and the documents of its
// devices. A device asked for again by the same name finds what it left there, which is how the
// tests restart the game.
class Start : public testing::Test {
protected:
    Start()
        : folder_(std::filesystem::temp_directory_path() / ("velmora-start-" + std::to_string(getpid()))) {
        // A run that was killed may have left a folder under the same process id.
        std::filesystem::remove_all(folder_);
    }
    ~Start() override { std::filesystem::remove_all(folder_); }

    // Several devices share one server. Only one can run at a time.
    std::unique_ptr<Harness> device(const std::string& name) {
        // Existing folders are kept, so a test can put files or obstacles there before the device
        // starts.
        std::filesystem::create_directories(documents(name));
        if (!withAssets) mayReport("missing picture");
        // The documents belong to the name, while the server state is the same for all names, so
        // an account can move between them.
        auto player = std::make_unique<Harness>(
            Harness::Options{.documents = documents(name), .serverState = folder_ / "server"});
        // The handler points into the server of the returned Harness and at this fixture, so it
        // serves only while that player lives. The members are read for each request, and a test
        // can change them in the middle of a run.
        answerRequestsBy([this, server = &player->server()](const WebRequest& request) {
            // Noted before the answer is known, so failed and damaged downloads count too.
            if (request.url.find("/files/") != std::string::npos) downloads.push_back(request.url);
            if (request.url.ends_with("login.php")) return WebReply{.status = 200, .text = serverList};
            HttpAnswer answer = server->answer(toServer(request));
            if (request.url.ends_with("dbiosql.php") && !withAssets) answer.body = onlyMasters(answer.body);
            if (damaged && request.url.ends_with(damaged)) answer.body.assign(answer.body.size(), '?');
            // A status of 0 stands for a connection that brought nothing.
            return WebReply{.isError = answer.status == 0,
                            .status = answer.status,
                            .text = answer.body,
                            .delay = double(answer.delay)};
        });
        return player;
    }
    std::filesystem::path documents(const std::string& name) const { return folder_ / name; }
    std::filesystem::path downloaded(const std::string& name) const { return documents(name) / "downloads"; }

    bool withAssets = false;  // pictures and sounds too, which takes a while
    // Tests clear this before a restart to see what that start alone fetches.
    std::vector<std::string> downloads;
    std::string serverList;
    const char* damaged = nullptr;  // this file arrives in its full length, but as rubbish

private:
    // Keeps the rows up to type 2. If none is left, the text is "null" and not an empty list.
    static std::string onlyMasters(const std::string& list) {
        Value::Items rows = Value::parse(list).items();
        std::erase_if(rows, [](const Value& row) { return row["type"].whole() > 2; });
        return rows.empty() ? "null" : Value::list(rows).dump();
    }

    std::filesystem::path folder_;
};

// What the player takes along to another device.
struct Transfer {
    int account;
    std::string code, password = "URBAN12";  // "BAN" in a reply means a frozen account
};
// The player goes home first, so that there is an account to hand over. The password is set before
// the code is asked for.
Transfer issueTransfer(Harness& player) {
    EXPECT_EQ(player.comeHome(), "mode_home");
    Transfer transfer = {.account = game.AID, .code = ""};
    getDBdata(scriptURL("inheriting.php"), command("passSet", {{"pass", transfer.password}}));
    getDBdata(scriptURL("inheriting.php"), command("check"),
              [&](const ReplyEvent& event) { transfer.code = event.reply["code"].text(""); });
    // The callback writes into the local transfer, so the code must have arrived before this
    // returns.
    player.until([&] { return !transfer.code.empty(); });
    return transfer;
}

void typeTransfer(Harness& player, const Transfer& transfer) {
    player.untilText(redownloadButton);
    player.tap("引継ぎ");
    player.frames(30);
    player.tap("button_yes");
    player.untilText("引継ぎ実行");
    player.frames(20);  // the question fades away
    // The two fields are reached by their place on the screen: first the code, then the password
    // below it.
    player.tapAt(160, 133);
    player.type(transfer.code);
    player.tapAt(160, 192);
    player.type(transfer.password);
    player.tap("引継ぎ実行");
}

}  // namespace

TEST_F(Start, ANewDeviceComesHomeAndASecondStartDownloadsNothing) {
    withAssets = true;
    double money = 0;
    {
        // The block ends the first player before the second one starts on the same folder.
        auto player = device("new");
        ASSERT_EQ(player->comeHome(), "mode_home");
        player->frames(60);
        money = game.MONEY;
        EXPECT_GT(money, 0);
        EXPECT_FALSE(game.ITEMMASTER.empty());
        EXPECT_FALSE(downloads.empty());
        EXPECT_TRUE(player->sees("/" + numberText(game.STAMINA_MAX)));
    }
    downloads.clear();
    auto player = device("new");
    ASSERT_EQ(player->comeHome(), "mode_home");
    player->frames(60);
    EXPECT_EQ(game.MONEY, money);
    EXPECT_FALSE(game.ITEMMASTER.empty());
    // googletest evaluates the message only on failure, when the list has a first entry to show.
    EXPECT_TRUE(downloads.empty()) << downloads.front();
}

TEST_F(Start, ThePlayerChoosesAmongSeveralServers) {
    Value list = Value::list();
    for (int i = 1; i <= 5; i++)
        list.push(Value::object({{"id", std::to_string(i)},
                                 {"ip", "localserver"},
                                 {"sqlip", "localserver"},
                                 {"viewname", "サーバー" + std::to_string(i)}}));
    serverList = list.dump();
    auto player = device("choosing");
    // Without this the choice of servers would be passed over.
    setting().login_skip = false;
    ASSERT_TRUE(player->untilText("サーバー5"));
    // The list runs from the highest number down, so server 1 comes into sight only after the
    // drag.
    EXPECT_FALSE(player->sees("サーバー1")) << "below the list's edge";
    player->drag(160, 350, 160, 250, 200);
    player->frames(60);
    player->tap("サーバー1");
    ASSERT_TRUE(player->untilText(redownloadButton));
    EXPECT_EQ(game.SERVER_NO, 1);
    double time = game.TimeMaster;
    player->frames(60 * 60);
    // 3600 frames make 60 seconds, so the game's clock must keep in step with sixty frames a
    // second.
    EXPECT_EQ(game.TimeMaster, time + 60);
    player->tap("サーバー選択");
    serverList.clear();  // the answer is lost
    ASSERT_TRUE(player->untilText("ネットワークエラー"));
    serverList = list.dump();
    player->frames(30);
    player->tap("OK");
    ASSERT_TRUE(player->untilText("前回ログイン"));
    player->tap("サーバー1");
    EXPECT_EQ(player->comeHome(), "mode_home");
}

TEST_F(Start, TheTitleObeysOneTouchAtATime) {
    withAssets = true;
    auto player = device("hasty");
    // With the terms marked as accepted, a touch on the title leads straight to the question about
    // the download.
    dataSaveSys("firstAppRuleCheck", "true");
    player->untilText(redownloadButton);
    player->frames(20);
    // The file list keeps its usual content and only comes late.
    player->server().fail(
        {.answer = {.status = LocalServer::Fault::asUsual, .delay = 500}, .only = "loadfiles"});
    constexpr double shortest = 1;
    player->drag(262, 440, 262, 440,
                 shortest);  // the transfer, and the art before the button has sprung back
    player->drag(160, 200, 160, 200, shortest);
    // Two touches follow each other closely, but only one may take effect: the download question
    // opens and the transfer doesn't.
    ASSERT_TRUE(player->untilText("Wi-Fi環境"));
    EXPECT_FALSE(player->sees("データを引き継ぐ"));
    EXPECT_EQ(player->comeHome(), "mode_home");
}

TEST_F(Start, EveryPageCanBeRead) {
    auto player = device("reading");
    player->untilText(redownloadButton);
    player->tap("touchstart");
    ASSERT_TRUE(player->tapOnceThere("利用規約に同意して", "利用規約"));
    EXPECT_EQ(player->get("page").text(""), setting().appRuleURL);
    // Some addresses get a query appended, as the game does not ask for the bare page. The server
    // must find the page all the same.
    const std::pair<std::string, const char*> pages[] = {
        {setting().appRuleURL, "<h1>利用規約"},
        {setting().tokushohoURL, "<h1>特定商取引法"},
        {setting().kessaiURL, "<h1>資金決済法"},
        {setting().originURL, "<h1>"},
        {setting().officialURL, "<h1>"},
        {setting().officialTwitterURL, "<h1>"},
        {game.APPMASTERS["supurl"].text("") + "?mid=1&2", "<h1>"},
        {game.APPMASTERS["creditURL"].text("") + "?2", "<h1>"},
        {game.APPMASTERS["ppurlausp"].text(""), "<h1>"},
    };
    // The server is asked directly here, so this checks that the pages exist and not how they are
    // shown.
    for (const auto& [address, heading] : pages) {
        HttpAnswer page = player->server().answer({.path = address, .body = ""});
        EXPECT_EQ(page.type, "text/html") << address;
        EXPECT_NE(page.body.find(heading), std::string::npos) << address;
    }
    // A path that climbs out of the pages folder must find nothing.
    EXPECT_EQ(player->server().answer({.path = "/pages/../world.md", .body = ""}).status, 404);
}

TEST_F(Start, WhoeverAcceptsTheTermsPassesAllGatesAgain) {
    auto player = device("agreeing");
    player->untilText(redownloadButton);
    player->tap("touchstart");
    ASSERT_TRUE(player->untilText("利用規約に同意して"));
    player->frames(10);
    // The new version is announced only when the terms are already open. So the question about it
    // can come only if accepting leads through the gates once more.
    game.APPMASTERS.set("verGoogle", "9.0");
    player->tap("利用開始");
    ASSERT_TRUE(player->tapOnceThere("新バージョン：9.0", "button_yes"));
    player->frames(20);
    EXPECT_FALSE(player->sees("ページを開けませんでした")) << "the server names no store";
    game.APPMASTERS.set("verGoogle", "");
    EXPECT_EQ(player->comeHome(), "mode_home");
}

TEST_F(Start, TheTitleMusicGoesWithTheTitle) {
    auto player = device("hearing");
    player->untilText(redownloadButton);
    // The view is changed from outside, without the title's own buttons.
    gameMaster().setView("mode_title_server");
    ASSERT_TRUE(player->untilView("mode_title_server"));
    player->frames(10);
    recordSound(true);
    // The frames before the recording let the music end. From then on each sample must be exactly
    // zero, not just quiet.
    player->frames(10);
    EXPECT_TRUE(std::ranges::all_of(recordedSound(), [](float sample) { return sample == 0; }));
}

TEST_F(Start, ANewPlayerNamesTheParty) {
    auto player = device("naming");
    player->untilText(redownloadButton);
    game.PLAYERSTORY = 2000;
    checkTutorial();
    ASSERT_TRUE(player->untilText("決定"));
    player->tapAt(160, 186);
    // & and @ part the fields of a request, so a name that holds them is refused.
    player->type("a&mid@9");
    player->tap("決定");
    ASSERT_TRUE(player->untilText("使用できない文字が含まれています"));
    // One backspace for each of the seven characters typed above.
    for (int i = 0; i < 7; i++)
        player->key("backspace");
    player->type("ヴェルモラの灯りの番人");
    player->tap("決定");
    // Eleven characters were typed and the name keeps the first seven, which the question already
    // shows.
    ASSERT_TRUE(player->tapOnceThere("「ヴェルモラの灯」", "button_yes"));
    ASSERT_TRUE(player->untilView("mode_map"));
    EXPECT_EQ(game.NAME, "ヴェルモラの灯");
}

TEST_F(Start, AnAccountMovesToAnotherDevice) {
    // The old device is a temporary and is gone at the end of this statement, before the new one
    // starts.
    Transfer transfer = issueTransfer(*device("old"));
    {
        auto player = device("new");
        // The account number isn't typed in, so 0 does here.
        typeTransfer(*player, {0, transfer.code, "wrong"});
        EXPECT_TRUE(player->untilText("エラーコード:101"));
        typeTransfer(*player, transfer);
        ASSERT_TRUE(player->tapOnceThere("データ引継ぎが完了しました", "button_yes"));
        ASSERT_EQ(player->comeHome(), "mode_home");
        EXPECT_EQ(game.AID, transfer.account);
    }
    auto player = device("old");
    // comeHome() also stops at the texts it is given and returns the one it met. The old device
    // must learn that the account has left it.
    EXPECT_EQ(player->comeHome({"データに不整合"}), "データに不整合");
}

TEST_F(Start, APaymentThatOnlyTheOldDeviceKnowsFollowsTheAccount) {
    Transfer transfer;
    {
        auto player = device("old");
        transfer = issueTransfer(*player);
        const std::string pack = "app.velmora.gem.1";
        // Bought directly at the store, past the shop's screens, so the receipt lies on the old
        // device and the goods were not handed out yet.
        HttpRequest bought = {.path = "/store/purchase",
                              .body = R"({"buyer":"x","nonce":"1","product":")" + pack + R"("})"};
        Value paid = Value::parse(player->server().answer(bought).body)["transactions"][0];
        noteBuyer(pack);
        keepReceipt({"purchased", pack, paid["identifier"].text(""), paid["receipt"].text(""),
                     paid["signature"].text("")});
    }
    {
        auto player = device("new");
        typeTransfer(*player, transfer);
        ASSERT_TRUE(player->tapOnceThere("データ引継ぎが完了しました", "button_yes"));
    }
    // The old device has to start once more, since only it holds the receipt. It has lost the
    // account, yet the goods must reach the player on the new device.
    EXPECT_EQ(device("old")->comeHome({"データに不整合"}), "データに不整合");
    auto player = device("new");
    game.FIRST_START_NEWS_CHECK = true;
    ASSERT_EQ(player->comeHome(), "mode_home");
    EXPECT_TRUE(player->untilText("ジェイル ＋200", 300));
}

TEST_F(Start, ALostReplyToATransferLosesNoAccount) {
    Transfer transfer = issueTransfer(*device("old"));
    auto player = device("new");
    player->untilText(redownloadButton);
    // The new device begins with an account of its own, otherwise the comparison at the end would
    // prove nothing.
    ASSERT_NE(game.AID, transfer.account);
    // The server carries out the change but its answers are lost, so the device can't know that
    // the account is already its own.
    player->server().fail({.requests = 10, .only = "values@oudid", .carriedOut = true});
    typeTransfer(*player, transfer);
    ASSERT_TRUE(player->untilText("ネットワークエラー"));
    // Sixty losses are what a retried request makes before it gives up, six rounds of ten.
    player->server().fail({.requests = 60, .only = "table@ids"});
    player->tap("OK");
    ASSERT_EQ(player->comeHome(), "mode_home");
    EXPECT_EQ(game.AID, transfer.account);
}

TEST_F(Start, NothingIsTakenOverThatTheDeviceCantKeep) {
    Transfer transfer = issueTransfer(*device("old"));
    {
        auto player = device("full");
        // A folder under the file's name makes writing fail, and the folder inside it keeps a
        // simple remove from clearing the way.
        std::filesystem::create_directories(documents("full") / "uuidPending_1" / "in the way");
        typeTransfer(*player, transfer);
        EXPECT_TRUE(player->untilText("エラーコード:102"));
    }
    // The refusal must come before the server moves the account, or neither device would have it.
    auto player = device("old");
    EXPECT_EQ(player->comeHome(), "mode_home") << "the account stayed where it was";
}

TEST_F(Start, ADamagedIdentityStillOpensTheAccount) {
    std::string identity;
    int account = 0;
    {
        auto player = device("old");
        ASSERT_EQ(player->comeHome(), "mode_home");
        identity = game.UDID;
        account = game.AID;
    }
    std::string lookingWhole = identity.substr(0, identity.size() - 3);
    // An empty file, zero bytes, a short piece, and an identity that lacks only its last three
    // characters and so looks whole.
    for (const std::string& damaged :
         {std::string(), std::string(47, '\0'), identity.substr(0, 5), lookingWhole}) {
        writeFile(documents("old") / "uuid_1", damaged);
        auto player = device("old");
        ASSERT_EQ(player->comeHome(), "mode_home") << damaged;
        EXPECT_EQ(game.AID, account);
        // The file itself is mended too, so the next start finds the whole identity again.
        EXPECT_EQ(readFile(documents("old") / "uuid_1"), identity);
    }
}

TEST_F(Start, ALostIdentityIsToldInsteadOfWaitingForEver) {
    ASSERT_EQ(device("old")->comeHome(), "mode_home");
    // With the spare gone, nothing is left from which the identity could be restored.
    std::filesystem::remove(documents("old") / "uuidSpare_1");
    writeFile(documents("old") / "uuid_1", "3F2");
    EXPECT_EQ(device("old")->comeHome({"データに不整合"}), "データに不整合");
    // The damaged text is set aside under another name and not thrown away.
    EXPECT_EQ(readFile(documents("old") / "uuidDamaged_1"), "3F2") << "the support can still help";
}

// Folders of the same names stand for a device without room.
TEST_F(Start, ADeviceWithoutRoomIsToldAndNeitherLockedOutNorGivenTwoAccounts) {
    // Both devices share one server, which numbers its accounts from 1. The first must get 1 and
    // the second 2; an account made during a failed start would push the numbers up.
    int accounts = 0;
    for (const char* file : {"uuid_1", "idsFirstNext_1"}) {
        std::filesystem::create_directories(documents(file) / file / "in the way");
        // Two starts in a row, as the first failure must not leave anything that changes the
        // second.
        for (int time = 0; time < 2; time++)
            EXPECT_EQ(device(file)->comeHome({"空き容量が不足"}), "空き容量が不足") << file;
        std::filesystem::remove_all(documents(file) / file);
        accounts++;
        // The second start must find the account of the first and not create another.
        for (int time = 0; time < 2; time++) {
            auto player = device(file);
            EXPECT_EQ(player->comeHome(), "mode_home") << file;
            EXPECT_EQ(game.AID, accounts) << file;
        }
    }
}

TEST_F(Start, DamagedMastersComeAgain) {
    mayReport("refused by the database");
    ASSERT_EQ(device("old")->comeHome(), "mode_home");
    const char* files[] = {"dbdata/itemMasters", "dbdata/campaignMasters", "csv/lvexptable"};
    std::string levels = *readFile(downloaded("old") / files[2]);
    // Three kinds of damage: an empty file, rubbish of another length, and zero bytes in the right
    // length, which a look at the size alone would not notice.
    writeFile(downloaded("old") / files[0], "");
    writeFile(downloaded("old") / files[1], std::string(5000, '?'));
    writeFile(downloaded("old") / files[2], std::string(levels.size(), '\0'));
    downloads.clear();
    auto player = device("old");
    ASSERT_EQ(player->comeHome(), "mode_home");
    // Only the three damaged files are fetched again, the others stay.
    EXPECT_EQ(downloads.size(), std::size(files));
    EXPECT_FALSE(game.ITEMMASTER.empty());
    EXPECT_EQ(readFile(downloaded("old") / files[2]), levels);
}

TEST_F(Start, WithoutAListTheMastersOfBeforeAreThere) {
    ASSERT_EQ(device("old")->comeHome(), "mode_home");
    auto player = device("old");
    // The list of files can't be had, so the start must rely on what the first one stored.
    player->server().fail({.requests = 9, .answer = {.body = "MISS"}, .only = "loadfiles"});
    ASSERT_EQ(player->comeHome(), "mode_home");
    EXPECT_FALSE(game.ITEMMASTER.empty());
    EXPECT_FALSE(game.HEROMASTER.empty());
}

TEST_F(Start, TheServerMayStopEverybody) {
    const std::pair<const char*, const char*> verdicts[] = {
        {"maintenanceMode", "ただ今サーバメンテナンス中です"}, {"BAN", "アカウント凍結中です"}};
    for (const auto& [reply, text] : verdicts) {
        auto player = device("stopped");
        player->server().fail({.answer = {.body = reply}, .only = "t@pdata"});
        EXPECT_TRUE(player->untilText(text));
    }
    auto player = device("stopped");
    // Answers for so many requests that the game stays closed however often it asks. The zero for
    // openGoogle closes it, and the message beside it is what the player reads.
    player->server().fail(
        {.requests = 100,
         .answer = {.body = R"({"id":"1","openGoogle":"0","mainteMessageGoogle":"朝まで"})"},
         .only = "table@appMasters"});
    ASSERT_TRUE(player->untilView("mode_maintenance"));
    ASSERT_TRUE(player->tapOnceThere("朝まで", "タイトルに戻る"));
    player->tap("button_yes");
    EXPECT_TRUE(player->untilView("mode_logo"));
}

TEST_F(Start, LostRepliesLeaveAWayOut) {
    auto player = device("lost");
    // Enough to use up all repeats, so the game has to offer the way back to the title.
    player->server().fail({.requests = 60, .only = "t@pdata"});
    EXPECT_TRUE(player->untilText("【ネットワークエラー】"));
    ASSERT_TRUE(player->untilText("一度タイトルへ戻る"));
    player->tap("一度タイトルへ戻る");
    ASSERT_TRUE(player->untilView("mode_title_server"));
    EXPECT_EQ(player->comeHome(), "mode_home");
}

TEST_F(Start, TheLoginGoesOnWhenTheLineIsBack) {
    auto player = device("patient");
    player->server().fail({.requests = 60, .only = "getTime"});
    ASSERT_TRUE(player->untilView("mode_title_server"));
    gameMaster().nowLoading->stopFunc();
    ASSERT_TRUE(player->untilView("mode_title", 6000));
    // A second outage, now at another step of the login. No button is tapped in this test: the
    // login has to find its way on by itself.
    player->server().fail({.requests = 60, .only = "table@ids"});
    EXPECT_TRUE(player->untilText(redownloadButton));
}

TEST_F(Start, ABrokenArchiveComesAgainAndLocksNobodyOut) {
    mayReport("damaged archive");
    mayReport("missing picture");
    withAssets = true;
    damaged = "items.zip";
    {
        auto player = device("broken");
        // The first two attempts end at the error and return to the title.
        for (int time = 1; time <= 2; time++) {
            ASSERT_EQ(player->comeHome({"インストールエラー"}), "インストールエラー") << time;
            player->frames(20);
            player->tap("インストールエラー");
            ASSERT_TRUE(player->until([&] { return !player->sees(redownloadButton); }));
        }
        // The error text is given again, yet the third attempt no longer stops there: the player
        // comes home without these pictures.
        EXPECT_EQ(player->comeHome({"インストールエラー"}), "mode_home");
    }
    damaged = nullptr;
    downloads.clear();
    auto player = device("broken");
    EXPECT_EQ(player->comeHome(), "mode_home");
    // The archive was not marked as done, so the next start fetches it, and it alone.
    ASSERT_EQ(downloads.size(), 1u);
    EXPECT_TRUE(downloads[0].ends_with("items.zip"));
    EXPECT_TRUE(std::filesystem::exists(downloaded("broken") / "image/document/item"));
}

TEST_F(Start, AFileThatCantBeWrittenIsToldOnce) {
    withAssets = true;
    auto player = device("full");
    // The folder in the archive's place makes saving it fail.
    std::filesystem::create_directories(downloaded("full") / "items.zip" / "in the way");
    ASSERT_EQ(player->comeHome({"r2022"}), "r2022");
    EXPECT_EQ(openAlerts(), 1);
    player->tap("ＯＫ");
    ASSERT_TRUE(player->until([&] { return !player->sees("r2022"); }));
    // With the obstacle gone the same running game must recover, without a restart.
    std::filesystem::remove_all(downloaded("full") / "items.zip");
    EXPECT_EQ(player->comeHome(), "mode_home");
}

// `monkey` in build/play goes on for longer.
TEST_F(Start, WhateverAMonkeyDoesThePlayerComesHome) {
    auto player = device("monkey");
    player->untilText(redownloadButton);
    // A fixed seed, so that the choices can be repeated.
    Monkey monkey(7);
    std::string orders;
    for (int i = 0; i < 300; i++) {
        std::string order = monkey.nextOrder(*player);
        orders += order + "\n";
        carryOut(*player, order);
    }
    // Zero requests are to fail from here on, so the way home is tried with a server that answers.
    player->server().fail({.requests = 0});
    // Tries each button that may close something and then the way home. A tap that finds nothing
    // does no harm.
    auto answerAlerts = [&] {
        for (const char* button :
             {"OK", "ＯＫ", "一度タイトルへ戻る", "やめる", "キャンセル", "button_no", "batu", "home"}) {
            player->tap(button);
            player->frames(20);
        }
        return player->comeHome() == "mode_home";
    };
    // Up to ten rounds, since one closed alert can uncover another. On failure the message lists
    // the orders, from which the run can be replayed.
    EXPECT_TRUE(player->until(answerAlerts, 10)) << player->view() << " after\n" << orders;
}
