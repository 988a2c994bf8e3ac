/*
 * Drives a small game through events that reach it from outside its views: suspension, a turned
 * device clock, a late view switch, developer keys and the end of the program. The fixture
 * replaces the alert service, so a message lands in a list and its answer waits until a test calls
 * the stored closure. Clock tests answer web requests from a closure and read game.TimeMaster to
 * see which replies were accepted. Many effects need some frames, so tests step frames between a
 * cause and its check.
 */
#include "engine/clock.h"
#include "engine/database.h"
#include "engine/device.h"
#include "engine/network.h"
#include "engine/system.h"
#include "shell/fade.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "tests/shell/small_game.h"

namespace {

class Application : public SmallGame {
protected:
    Application() {
        registerView("mode_logo", [] { return std::make_unique<NotingView>("logo", white); });
        services.showAlert = [this](const std::string& message, const std::vector<std::string>&,
                                    std::function<void(int)> onSelect) {
            messages.push_back(message);
            closeAlert = std::move(onSelect);
        };
        gm->setView("a");
        frames(20);
    }
    ~Application() override {
        // Device and setting live outside the fixture, so values set by one test would otherwise
        // reach the next.
        setDevice({});
        setting() = {};
    }

    std::vector<std::string> messages;
    std::function<void(int)> closeAlert;
};

}  // namespace

TEST_F(Application, ALongAbsenceLeadsToTheTitle) {
    // The limit itself is still tolerated: 2700 brings no message, 2701 does.
    engine->suspend(2700);
    frames(20);
    EXPECT_TRUE(messages.empty());
    engine->suspend(2701);
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0], "長時間操作が無かったため\nタイトルへ戻ります");
    frames(20);
    EXPECT_EQ(gm->nowViewName(), "a");
    // The view waits for the answer, and even -1 leads on to mode_logo.
    closeAlert(-1);
    frames(20);
    EXPECT_EQ(gm->nowViewName(), "mode_logo");
}

TEST_F(Application, OnlyAClockReadingSetsTheClock) {
    std::string reply;
    bool isError = false;
    readSetting("http://game.test");
    handRequestsTo([&](const WebRequest&, const TakeReply& onReply) {
        onReply({.isError = isError, .status = 200, .text = reply});
    });
    game.TimeMaster = 5;
    // Only a positive whole number may replace the 5. The handler holds reply and isError by
    // reference, so each change shapes the next answer.
    for (const char* text : {"", "<html>busy</html>", "-3", "0", "1.5"}) {
        reply = text;
        engine->suspend(1);
        EXPECT_EQ(game.TimeMaster, 5) << text;
    }
    reply = "1775012400";
    isError = true;
    engine->suspend(1);
    EXPECT_EQ(game.TimeMaster, 5);
    isError = false;
    engine->suspend(1);
    EXPECT_EQ(game.TimeMaster, 1775012400);
}

TEST_F(Application, AMachineThatSleptAsksForTheTime) {
    int asked = 0;
    readSetting("http://game.test");
    handRequestsTo([&](const WebRequest&, const TakeReply& onReply) {
        asked++;
        onReply({.status = 200, .text = "1775012400"});
    });
    frames(120);
    EXPECT_EQ(asked, 0);
    for (int night : {50000, -50000}) {
        // Reset in each round, or the second could pass on the value left by the first.
        game.TimeMaster = 5;
        turnDeviceClock(deviceSeconds() + night);
        frames(120);
        EXPECT_EQ(game.TimeMaster, 1775012400) << night;
    }
    EXPECT_EQ(asked, 2);
    EXPECT_TRUE(messages.empty()) << "a clock that was set is no absence";
    sleepThrough(2701);
    frames(1);
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(Application, ASwitchFromOutsideComesAfterAMoment) {
    gm->nowLoading->playFunc();
    setViewLater("b");
    EXPECT_FALSE(gm->nowLoading->isShown());
    frames(8);
    EXPECT_FALSE(gm->fade->isFading());
    frames(20);
    EXPECT_EQ(gm->nowViewName(), "b");
    // Without a target view the answer closes the message and the view stays.
    alertJump("message only");
    closeAlert(0);
    frames(20);
    EXPECT_EQ(gm->nowViewName(), "b");
}

TEST_F(Application, DeveloperKeysNeedASandboxInTheSimulator) {
    std::vector<std::string> requests;
    readSetting("http://game.test");
    handRequestsTo([&](const WebRequest& request, const TakeReply& onReply) {
        requests.push_back(request.body);
        onReply({.status = 200, .text = "OK"});
    });
    game.AID = 7;
    // The one combination that opens an alert comes last, so that alert is still open for the tap
    // below.
    for (bool isSandbox : {false, true})
        for (bool isSimulator : {false, true}) {
            setting().sandbox = isSandbox;
            setDevice({.simulator = isSimulator});
            engine->key("d");
            frames(1);
            EXPECT_EQ(openAlerts(), isSandbox && isSimulator);
        }
    tap(220, 272);
    EXPECT_EQ(requests, std::vector<std::string>{"t%40presentDel%26mid%407"});
}

TEST_F(Application, TheEndClosesTheLocalTables) {
    auto table = game.LOCALDB["items"] = Database::open(folder / "documents/items");
    quit();
    frames(1);
    EXPECT_FALSE(table->isOpen());
    EXPECT_TRUE(engine->hasEnded());
}
