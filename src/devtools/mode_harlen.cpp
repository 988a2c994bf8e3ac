// mode_harlen: the developers' playground. Each button runs one of the game's presentations by itself, away
// from where it belongs.
#include "battle/flow/after_victory.h"
#include "battle/flow/luck_bar.h"
#include "battle/flow/victory_screen.h"
#include "devtools/sample_victory.h"
#include "engine/clock.h"
#include "engine/device.h"
#include "engine/random.h"
#include "server/ask.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/outside.h"
#include "shell/setting.h"
#include "shell/view.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/unlock_toast.h"
#include "ui/wave_banner.h"
#include "windows/debug_lines.h"
#include "windows/level_up.h"

#include <numbers>

namespace {

constexpr double middle = screenWidth / 2;

// top_ tells which page is up. showMap and showVictory delete it and build something else, while
// the back button and the luck bar hang on gameGroup and bgGroup and so outlive it. No page puts
// the buttons back by itself; for that the mode is set again.
class Playground final : public View {
public:
    void init(const Value&) override;
    void final() override { del(gameGroup); }
    void touch(TouchEvent&) override {}

private:
    void showTop();
    void showMap();
    void showVictory();
    void showLoading();
    void testAnalytics();
    // While the buttons are up, back leads home. On the map top_ is gone, and the same button
    // leads to the playground again.
    void leave() { gm.setView(alive(top_) ? "mode_home" : "mode_harlen"); }

    Ref<Group> top_;
};

void Playground::init(const Value&) {
    game.BUTTONCASE = "test";
    gameGroup = Group::make(gm.camera);
    bgGroup = Group::make(gameGroup);
    setImage(bgGroup, "image/ui/bg/home.png", middle, screenHeight / 2, 0.5);
    gm.nowLoading->playFunc();
    // Header and footer stay as long as the fade runs.
    after(400, visit, [] { removeMenu(); });
    // The overlay covers the first 50 ms, and the buttons are built when it goes. The menu is
    // removed later, at 400 ms, when they are already there.
    after(50, visit, [this] {
        gm.nowLoading->stopFunc();
        showTop();
    });
}

// --- the buttons -----------------------------------------------------------------------------------------

void showDevice() {
    tamu_deleteText();
    const Device& machine = device();
    for (const auto& line : {"model:" + machine.model, "name:" + machine.name,
                             "platformName:" + machine.platform, "platformVersion:" + machine.platformVersion,
                             "targetAppStore:" + setting().store, "country:" + machine.language})
        tamu_drawText(line);
}

void showLevelUp() {
    // The reply is written here instead of fetched, and both functions get the same one,
    // takeLevelUp before the view is made.
    Value reply = Value::object({{"levelup", Value::object({{"bLv", 12},
                                                            {"aLv", 13},
                                                            {"bStamina", 20},
                                                            {"aStamina", 64},
                                                            {"bStaminaMax", 63},
                                                            {"aStaminaMax", 64},
                                                            {"bUnitLv", 24},
                                                            {"aUnitLv", 26}})}});
    takeLevelUp(reply);
    makeLevelUpView(reply);
}

void Playground::showTop() {
    constexpr double luck = 275;
    top_ = Group::make(gameGroup);
    // The order here is the order on the screen, two to a row. Ten entries fill five rows, the
    // last at 110 + 60 * 4 = 350; an eleventh would land at 410, on the luck bar.
    const std::pair<const char*, std::function<void()>> buttons[] = {
        {"マップ", [this] { showMap(); }},
        {"リザルト", [this] { showVictory(); }},
        {"WAVE演出", [] { waveStartEffect(3); }},
        {"ガチャ",
         [this] {
             gm.setView("mode_gacha_play",
                        Value::object({{"backMode", "mode_harlen"},
                                       {"getItem", Value::list({10002, 20001, 30002, 40002, 50002})}}));
         }},
        {"旅商人", [] { makeRareShopView("rareshop"); }},
        {"レベルアップ", showLevelUp},
        {"NowLoading", [this] { showLoading(); }},
        {"端末情報", showDevice},
        {"メンテナンス", [this] { gm.setView("mode_maintenance"); }},
        {"アナリティクス", [this] { testAnalytics(); }},
    };
    int place = 0;
    for (const auto& [label, action] : buttons) {
        // The integer division puts two neighbours in one row: place 5 is odd, so it stands at x
        // 235, and 5 / 2 = 2 gives y 230.
        auto button = makeGeneralButton(top_, "image/ui/button/button_b.png", place % 2 ? 235 : 85,
                                        110 + 60.0 * (place / 2), label);
        button->xScale = button->yScale = 1.3;
        // The action is copied into the handler, because the array is gone once showTop returns.
        Push(button, [action = action](PressEvent&) { action(); });
        place++;
    }
    auto reload = setImage(top_, "image/ui/button/shop_reload.png", 24, 24, 0.5);
    Push(reload, [this](PressEvent&) { gm.setView("mode_harlen"); });
    // The bar belongs to bgGroup, not to top_, so it stays when the buttons are deleted.
    fillLuckBar(Group::make(bgGroup, middle, 410), luck, [] { return showRandom().between(5, 250); });
    setBackButton(gameGroup, [this](PressEvent&) { leave(); }, {.y = screenHeight - 22});
}

void Playground::showLoading() {
    gm.nowLoading->playFunc();
    after(5000, visit, [this] { gm.nowLoading->stopFunc(); });
}

void Playground::testAnalytics() {
    auto fail = [](const Value&) { makeNotice("えらあ"); };
    ask(visit, "localdbgetfunc.php", command("testSovrel"),
        [fail](const Value& reply) {
            const Value& data = reply["data"];
            // A reply without data ends in the same notice as a refusal, and nothing is sent.
            if (data.isAbsent()) return fail(reply);
            std::string type = data["eventType"].text(""), category = data["category"].text(""),
                        name = data["name"].text("");
            // Kept as an optional, because a missing value is treated in two ways: 1 is sent in
            // its place, but the alert then has no line for it.
            auto value = data["value"].num();
            sendKPI(type, category, name, value.value_or(1));
            std::string words = "アナリティクスへイベントを送信しました\neventType => " + type +
                                "\ncategory => " + category + "\nname => " + name;
            if (value) words += "\nvalue => " + numberText(*value);
            showAlert(words, {"OK"});
        },
        {.onRefusal = fail});
}

// --- pages of their own ----------------------------------------------------------------------------------

struct Node {
    Point place;
    bool isHouse;
};
// The order matters: showMap joins each point to the one before it, which makes seven lines for
// eight points.
constexpr std::array<Node, 8> road = {{{{50, 90}, true},
                                       {{130, 120}, false},
                                       {{230, 95}, false},
                                       {{270, 175}, true},
                                       {{180, 215}, false},
                                       {{80, 235}, false},
                                       {{110, 320}, true},
                                       {{225, 335}, true}}};

void addLine(const Ref<Group>& lines, Point from, Point to) {
    auto line = setImage(lines, "image/maptest/line.png", (from.x + to.x) / 2, (from.y + to.y) / 2, 0.5);
    line->xScale = std::hypot(from.x - to.x, from.y - to.y) / line->width();
    line->rotation = std::atan2(from.y - to.y, from.x - to.x) * 180 / std::numbers::pi;
}

void Playground::showMap() {
    del(top_);
    // The lines get a group of their own, made before any icon, so that they lie beneath the icons
    // although the loop makes both in turn.
    auto map = Group::make(bgGroup), lines = Group::make(map);
    const Node* last = nullptr;
    for (const Node& node : road) {
        if (last) addLine(lines, last->place, node.place);
        last = &node;
        // A house is raised by 20, so that the lines meet it below its middle.
        auto icon = setImage(map, node.isHouse ? "image/maptest/icon01.png" : "image/maptest/icon02.png",
                             node.place.x, node.place.y - (node.isHouse ? 20 : 0));
        Push(icon, [](PressEvent&) {});
    }
}

void Playground::showVictory() {
    del(top_);
    // Done here as well, since the button can be pressed before the 400 ms of init are over.
    removeMenu();
    Victory victory = sampleVictory();
    victory.leave = [this] { gm.setView("mode_home"); };
    victory.repeat = [this] { gm.setView("mode_harlen"); };
    // onShown needs the screen's group, but that exists only once the VictoryScreen has been made,
    // and by then the handler has been moved into it. Both therefore share this holder, which is
    // empty at first.
    auto screen = std::make_shared<Ref<Group>>();
    // The reply is copied into the handler, because victory itself is moved away below.
    victory.onShown = [=, this, reply = victory.reply] {
        auto button = makeGeneralButton(*screen, "image/ui/button/button_y.png", 70, 440, "活躍");
        Push(button, [](PressEvent&) {});
        welcome(reply, visit, true);
    };
    auto shown = std::make_shared<VictoryScreen>(gameGroup, std::move(victory));
    *screen = shown->screen();
    // This comes after the holder has been filled, as onShown reads it to place its button.
    shown->show();
}

}  // namespace

std::unique_ptr<View> makePlayground() { return std::make_unique<Playground>(); }
