/*
 * Lays out test buttons in a drawer over the home, together with a handle that slides it in and
 * out. A list of tools pairs each name with a function, filtered by the player's developer level
 * before any button is made. The tools keep a reference to the home screen, which must outlive the
 * buttons as well as the questions and requests they start.
 */
#include "home/developer_panel.h"

#include "engine/device.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "windows/new_hero.h"
#include "windows/story/story_player.h"

namespace {

constexpr const char* slide = "debugBT";  // tag of the drawer's movement
constexpr int columns = 3;

// `more` is set after the defaults, so a member of the same name replaces one of them. The second
// demo battle only adds demoCase 2; the other one passes nothing.
void fight(MainScreen& home, const Value::Members& more) {
    Value post =
        Value::object({{"mode", "demo"}, {"endScene", "mode_home"}, {"endScenePost", Value::object()}});
    for (const auto& [key, value] : more)
        post.set(key, value);
    home.gm.setView("mode_battle", post);
}

// Deletion waits for the first answer, which is 0. The home is opened again once the reply is
// there, so that it is drawn with the emptied box.
void emptyPresentBox(MainScreen& home) {
    showAlert("- 未受け取りプレゼント削除処理 -\n実行しますか？", {"はい", "いいえ"}, [&home](int selected) {
        if (selected != 0) return;
        getDBdata(scriptURL("debugVexPHP.php"), command("presentDel"), [&home](const ReplyEvent&) {
            makeNotice("削除しました");
            home.gm.setView("mode_home");
        });
    });
}

void playTestStory() {
    constexpr int testStory = 1235;
    Value scene = checkExistADV({.no = testStory}, true);
    // The row holds the story as text, which is parsed before playing; without such a row nothing
    // happens.
    if (!scene.isAbsent()) makeADV(Value::parse(scene["data"].text("")));
}

void checkPurchases() {
    getDBdata(scriptURL("gemshop.php"), command("recheck", {{"device", setting().deviceCase}}),
              [](const ReplyEvent& event) {
                  const Value& reply = event.reply;
                  // Any other result ends here without a word to the user.
                  if (reply["result"].text("") != "OK") return;
                  std::string gem = getWord("gem");
                  showAlert(gem + "を受け取りました\n" + gem + " ＋" + reply["gem"].text("") + "個",
                            {"はい"});
              });
}

// `isForAll` marks what remains at developer level 0; the others need level 1.
struct Tool {
    const char* name;
    bool isForAll;
    std::function<void()> use;
};

std::vector<Tool> toolsFor(MainScreen& home) {
    std::vector<Tool> tools = {{"モーション", true, [&home] { home.gm.setView("mode_testmotion"); }},
                               {"演出テスト", false, [&home] { home.gm.setView("mode_harlen"); }},
                               {"プレゼント消", false, [&home] { emptyPresentBox(home); }},
                               {"ADVテスト", false, playTestStory},
                               {"オリジンバトル", true, [&home] { fight(home, {}); }},
                               {"デモバトル2", false,
                                [&home] {
                                    fight(home, {{"demoCase", 2}});
                                }},
                               {"ヒーロー獲得", false,
                                [] {
                                    // The hero is made up on the spot to show the staging; this
                                    // tool sends no request of its own.
                                    int hero = showRandom().between(10001, 10011);
                                    stagingHeroes({Value::object({{"type", "newHero"}, {"no", hero}})});
                                }},
                               {"課金未付与チェック", false, checkPurchases}};
    // At level 0 two of the eight tools remain, the motion test and the origin battle. The grid
    // closes up, since places are counted afterwards.
    if (game.DEVELOPER == 0) std::erase_if(tools, [](const Tool& tool) { return !tool.isForAll; });
    return tools;
}

// The handle's text is the only record of whether the drawer is open, so it must match " - "
// exactly, spaces included, also where the handle is made.
void toggle(const Ref<Group>& drawer, const Ref<PlainButton>& handle) {
    bool isOpen = handle->text->text() == " - ";
    handle->text->setText(isOpen ? "＋" : " - ");
    // A quick second press would otherwise leave two movements pulling the drawer to different
    // places.
    cancelTweens(slide);
    tweenTo(drawer, {.time = 450, .ease = Ease::outExpo, .x = isOpen ? -screenWidth : 0, .tag = slide});
}

}  // namespace

void addDeveloperPanel(MainScreen& home) {
    bool isForDevelopers = setting().sandbox || device().simulator;
    // Both must hold: a sandbox build or a simulator, and a developer level of 0 or 1.
    if (!isForDevelopers || game.DEVELOPER < 0 || game.DEVELOPER > 1) return;
    auto drawer = Group::make(home.windows(), 0, screenHeight / 2 + 65);
    int place = 0;
    for (const Tool& tool : toolsFor(home)) {
        // Filled row by row: place 4 is column 1 of row 1, at x 40 + 62 = 102 and y 35.
        auto button =
            newButton(drawer, tool.name, 40 + 62 * (place % columns), 35 * (place / columns), 60, 25,
                      {.size = 18, .textColor = white, .fill = {37, 194, 222}, .cornerRadius = 4});
        button->xScale = button->yScale = 0.9;
        button->alpha = 0.7;
        // The function is copied, as the list of tools lasts only as long as this loop.
        Push(button, [use = tool.use](PressEvent&) { use(); });
        place++;
    }
    // Stands beside the drawer, not in it, so that it stays on the screen when the drawer slides
    // out.
    auto handle =
        newButton(home.windows(), " - ", 10, screenHeight / 2 + 40, 20, 20, {.fill = {194, 222, 37}});
    handle->alpha = 0.7;
    Push(handle, [=](PressEvent&) { toggle(drawer, handle); });
    after(2800, drawer, [=] { toggle(drawer, handle); });
}
