#include "app/application_events.h"

#include "engine/clock.h"
#include "engine/database.h"
#include "engine/device.h"
#include "engine/log.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "server/room_link.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/leaving.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "ui/notice.h"

namespace {

constexpr std::int64_t longAbsence = 2700;  // seconds

// Black all around the screen, however wide or tall the window is, and the ornamental frame on top.
void buildFrontFrame() {
    constexpr double far = 3000;
    game.gameFrontFrame = Group::make(stage());
    const Box bars[] = {{-far, -far, far, 0},
                        {-far, screenHeight, far, far},
                        {-far, 0, 0, screenHeight},
                        {screenWidth, 0, far, screenHeight}};
    for (const Box& bar : bars)
        touchOff(Rectangle::make(game.gameFrontFrame, bar.left, bar.top, bar.width(), bar.height(), black));
    // A touch larger than drawn, else the soft edge of its window lies on the screen.
    setImage(game.gameFrontFrame, "image/frame.png", screenWidth / 2, screenHeight / 2, 1.004);
}

void printPlayer() {
    const std::pair<const char*, Value> values[] = {
        {"UDID", game.UDID.substr(0, 8) + "..."},  // the whole is the key to the account
        {"AID", game.AID},
        {"NAME", game.NAME},
        {"LEVEL", game.LEVEL},
        {"MONEY", game.MONEY},
        {"GEM", game.GEM},
        {"AVATAR", game.AVATAR},
        {"EXP", game.EXP},
        {"EQUIPMAX", game.EQUIPMAX},
        {"DEVELOPER", game.DEVELOPER},
    };
    print("------------ player ------------");
    for (const auto& [name, value] : values)
        print(std::string(name) + ":" + value.text(""));
}

void deletePresents() {
    nativeAlert("デバッグ", "- 未受け取りプレゼント削除処理 -\n実行しますか？", {"いいえ", "はい"},
                [](int button) {
                    if (button != 1) return;
                    getDBdata(scriptURL("debugVexPHP.php"), command("presentDel"),
                              [](const ReplyEvent&) { makeNotice("削除しました"); });
                });
}

void useDeveloperKey(const std::string& key) {
    if (key == "f5" && !game.UDID.empty()) printPlayer();
    if (key == "i") gameMaster().setView("mode_harlen");
    if (key == "m") gameMaster().setView("mode_testmotion");
    if (key == "d") deletePresents();
}

// The back key is taken from the platform and does nothing in the game.
bool useKey(const KeyEvent& event) {
    if (!event.released) return false;
    bool isSimulator = device().simulator;
    if (isSimulator && setting().sandbox) useDeveloperKey(event.name);
    return event.name == "back" || (isSimulator && (event.name == "backspace" || event.name == "space"));
}

void leaveForTitle() {
    // A party that he has lost meanwhile would tell so in place of this, and lead elsewhere.
    if (game.MULTI_MODE) getRoomLink().exitRoom(true);
    alertJump("長時間操作が無かったため\nタイトルへ戻ります", "mode_logo");
}

}  // namespace

ApplicationEvents::ApplicationEvents() {
    buildFrontFrame();
    onStageTouch([](TouchEvent& event) { return gameMaster().touch(event); });
    frameListener_ = onEachFrame([this] {
        followClock();
        gameMaster().play();
    });
    onSystemEvent([this](SystemEvent event) { onSystem(event); });
    onKey(useKey);
}

ApplicationEvents::~ApplicationEvents() {
    onKey(nullptr);
    stopEachFrame(frameListener_);
    onStageTouch(nullptr);
}

void ApplicationEvents::onSystem(SystemEvent event) {
    gameMaster().onSystem(event);
    if (event == SystemEvent::suspend) suspend();
    if (event == SystemEvent::resume) resume();
    if (event != SystemEvent::exit) return;
    for (const auto& [table, database] : game.LOCALDB) {
        database->close();
        print("db [" + table + "] close!");
    }
}

void ApplicationEvents::suspend() {
    suspendTime_ = deviceSeconds();
    if (alive(game.SuspendRect)) return;
    game.SuspendRect = Rectangle::make(stage(), -100, -100, 680, 680, {0, 0, 0, 150});
    touchOff(game.SuspendRect);
}

void ApplicationEvents::resume() {
    del(game.SuspendRect);
    lastFrame_ = deviceSeconds();
    asleep_ = secondsAsleep();
    SuspendtimeCheckFnc();
    if (deviceSeconds() - suspendTime_ > longAbsence) leaveForTitle();
}

// A machine that sleeps with the game on its screen tells nobody, and its clock can be set. Then the server's
// time is no longer what the game has counted. Only who slept was away.
void ApplicationEvents::followClock() {
    constexpr std::int64_t longestFrame = 60;
    std::int64_t now = deviceSeconds(), passed = now - std::exchange(lastFrame_, now);
    double asleep = secondsAsleep(), slept = asleep - std::exchange(asleep_, asleep);
    if (std::abs(passed) > longestFrame) SuspendtimeCheckFnc();
    if (slept > longAbsence) leaveForTitle();
}
