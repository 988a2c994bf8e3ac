/*
 * Runs networkFileDL against a played server that hands out the list of files, a token if one is
 * wanted, and the files themselves. A test fills the list with offer and calls load, which steps
 * frames and says yes to questions until the download reports its end. What was requested is then
 * read from asked, which load empties first, so query and fetched speak of the latest load only.
 * What the device holds is kept for each type, under loadfilesTime and loadfilesCheck with the
 * type's number behind.
 */
#include "engine/files.h"
#include "engine/system.h"
#include "shell/game_state.h"
#include "shell/small_files.h"
#include "start/old_layout.h"
#include "tests/server/fake_server.h"
#include "windows/download/downloader.h"

namespace {

class Downloads : public FakeServer {
protected:
    Downloads() {
        game.APPMASTERS = Value::object({{"fileDLurl", "http://files.test/"}});
        reply = [this](const WebRequest& request) { return answerDownload(request); };
        gm->setView("a");
        frames(30);
    }
    // Ids follow the order of the offers, beginning with 1, so {"1":100} in a record means the
    // first file offered, as of time 100.
    void offer(const std::string& directory, const std::string& name, int type, int modified) {
        list.push(Value::object({{"id", list.size() + 1},
                                 {"directory", directory},
                                 {"name", name},
                                 {"flag", "1"},
                                 {"type", type},
                                 {"size", 4},
                                 {"modified", std::to_string(modified)}}));
    }
    // Whether the call completed, once the questions on the way have been answered with yes.
    bool load(std::vector<int> types) {
        bool isDone = false;
        asked.clear();
        networkFileDL(std::move(types), false, [&] { isDone = true; });
        // Twenty rounds at most, so a download that never reports its end makes load return false
        // instead of hanging the test.
        for (int i = 0; i < 20 && !isDone; i++) {
            settle();
            if (alive(game.Message)) tap(220, 327);
            frames(30);
        }
        return isDone;
    }
    // The query for the list is the first request of a load.
    std::string query() const { return asked.at(0).body; }
    // The addresses of what was fetched, in order.
    std::vector<std::string> fetched() const {
        std::vector<std::string> urls;
        for (const WebRequest& each : asked)
            if (each.url.starts_with("http://files.test/")) urls.push_back(each.url);
        return urls;
    }

    Value list = Value::list();
    int failures = 0;  // of the next downloads

private:
    WebReply answerDownload(const WebRequest& request) {
        // The condition in the query is not applied here: the client gets the whole list each time
        // and has to choose by itself.
        if (request.url.ends_with("dbiosql.php"))
            return {.status = 200, .text = list.empty() ? "null" : list.dump()};
        if (request.url == "http://token.test/") return {.status = 200, .text = "T"};
        // Only files get this far, so neither the query nor the token uses up a failure.
        if (failures > 0 && failures--) return {.isError = true};
        return {.status = 200, .text = "file"};
    }
};

}  // namespace

TEST_F(Downloads, AskForWhatIsNewerThanTheDeviceHolds) {
    dataSaveSys("loadfilesTime6", "120");
    dataSaveSys("loadfilesTime7", "no number");
    // A time that is missing or no number counts as 0. Several types bring the types 1 and 2 along
    // whatever their time, a single one does not, and no types at all ask for everything newer
    // than 0.
    const std::pair<std::vector<int>, const char*> cases[] = {
        {{5, 6},
         "((type=5 AND flag=1 AND modified > 0) OR (type=6 AND flag=1 AND modified > 120) OR (flag=1 AND "
         "type=1)"
         " OR (flag=1 AND type=2))"},
        {{7}, "(type=7 AND flag=1 AND modified > 0)"},
        {{9}, "(type=9 AND flag=1)"},
        {{}, "(flag=1 AND modified > 0 OR (flag=1 AND type=1) OR (flag=1 AND type=2))"},
    };
    for (const auto& [types, condition] : cases) {
        EXPECT_TRUE(load(types)) << "nothing to fetch is fine";
        EXPECT_EQ(query(),
                  std::string("sql=SELECT * FROM `loadfiles` WHERE ") + condition + " LIMIT 0 , 99999;&val=");
    }
}

TEST_F(Downloads, ComeOnceAndAgainWhenTheyChange) {
    offer("image/document/item/", "1.png", 5, 100);
    offer("csv/", "lvexptable", 2, 100);
    ASSERT_TRUE(load({5}));
    // The table of type 2 comes along although only type 5 was asked for. It is not in the record
    // of type 5 below.
    EXPECT_EQ(fetched().size(), 2u);
    EXPECT_EQ(readFile(folders().downloads / "image/document/item/1.png"), "file");
    EXPECT_EQ(dataLoadSys("loadfilesCheck5"), R"({"1":100})");
    ASSERT_TRUE(load({5}));
    EXPECT_TRUE(fetched().empty());
    // The record says 100 for this file, so 101 fetches it again, and it alone.
    list.item(0).set("modified", 101);
    ASSERT_TRUE(load({5}));
    EXPECT_EQ(fetched(), std::vector<std::string>{"http://files.test/image/document/item/1.png"});
}

TEST_F(Downloads, BeginOnlyWithAnAnswer) {
    offer("", "a", 5, 100);
    networkFileDL({5}, false, [] {});
    settle();
    // A tap on the words is no answer: the question stays, and nothing is fetched.
    for (int time = 0; time < 2; time++) {
        frames(30);
        ASSERT_TRUE(alive(game.Message));
        tap(160, 200);  // the words
        frames(30);
    }
    EXPECT_TRUE(alive(game.Message));
    EXPECT_EQ(gm->nowViewName(), "a");
    EXPECT_TRUE(fetched().empty());
}

TEST_F(Downloads, NineFailuresAreForgivenTenAreTold) {
    offer("", "a", 5, 100);
    // The tenth try succeeds. The twenty failures further down suffice for ten tries at each of
    // two files, yet one alert opens and neither file enters the record.
    failures = 9;
    EXPECT_TRUE(load({5}));
    offer("", "b", 5, 100);
    offer("", "c", 5, 100);
    failures = 20;
    EXPECT_FALSE(load({5}));
    EXPECT_EQ(openAlerts(), 1);
    EXPECT_EQ(dataLoadSys("loadfilesCheck5"), R"({"1":100})");
}

TEST_F(Downloads, MayNeedAToken) {
    game.APPMASTERS.set("tokenurl", "http://token.test/");
    offer("", "a", 5, 100);
    ASSERT_TRUE(load({5}));
    // The token has an address of its own, which fetched leaves out, so the first entry is the
    // file.
    EXPECT_TRUE(fetched().at(0).starts_with("http://files.test/a&token=T?time=")) << fetched()[0];
}

TEST_F(Downloads, NeverLeaveTheirFolderOrTouchWhatIsTheDevicesOwn) {
    // One path climbs out of the folder and one is absolute. Both are skipped, and the load still
    // completes.
    offer("../", "uuid_1", 5, 100);
    offer("/tmp/", "out", 5, 100);
    EXPECT_TRUE(load({5}));
    EXPECT_TRUE(fetched().empty());
    for (const char* own : {"uuid_1", "receipts"}) {
        dataSaveSys(own, "mine");
        offer("", own, 5, 100);
    }
    offer("server_1/dbdata/", "items", 5, 100);
    EXPECT_TRUE(load({5}));
    // The two bad paths are still in the list and still skipped. The other three are fetched, but
    // into the downloads folder, where they cannot replace the device's own files of the same
    // name.
    EXPECT_EQ(fetched().size(), 3u);
    EXPECT_EQ(dataLoadSys("uuid_1") + dataLoadSys("receipts"), "minemine");
    EXPECT_FALSE(std::filesystem::exists(folders().documents / "server_1"));
}

TEST_F(Downloads, OfAnOlderVersionComeAlong) {
    writeFile(folders().documents / "image/document/item/1.png", "old");
    dataSaveSys("uuid_1", "mine");
    setDownloadsApart();
    EXPECT_EQ(readFile(assetPath("image/document/item/1.png")), "old");
    EXPECT_EQ(dataLoadSys("uuid_1"), "mine");
}

TEST_F(Downloads, AFolderNamedLikeAnArchiveLocksNobodyOut) {
    std::filesystem::create_directories(folders().downloads / "x.zip" / "a");
    offer("", "a", 5, 100);
    EXPECT_TRUE(load({5}));
}

TEST_F(Downloads, SizesAreToldInRoundNumbers) {
    // Steps are of 1000, not 1024, and the rest is cut off, not rounded: 1999999 bytes are 1MB.
    // Below 1000 there is no text.
    const std::pair<double, const char*> cases[] = {
        {999, ""}, {1000, "1KB"}, {1999999, "1MB"}, {25300000, "25MB"}};
    for (const auto& [bytes, text] : cases)
        EXPECT_EQ(sizeText(bytes), text);
}
