/*
 * Lays a page over the home with a plate about the player at the top and a scrolling list of
 * entries below. The list is gathered once, when the page opens: an entry is a title and an
 * action, and a row does nothing but draw the one and run the other. Actions open web pages, small
 * popups or windows from elsewhere, and they hold the home screen by reference, so it has to
 * outlive the page. The plate can be filled again by itself, which the friend setting uses to show
 * a changed player without building the page anew.
 */
#include "home/player_menu.h"

#include "engine/system.h"
#include "engine/tween.h"
#include "home/helper_choice.h"
#include "home/input_view.h"
#include "home/option_window.h"
#include "home/transfer_settings.h"
#include "home/web_pages.h"
#include "server/local_store.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/general_button.h"
#include "ui/hero_thumb.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"

namespace {

// --- who the player is -----------------------------------------------------------------------------------

Ref<Text> addLine(const Ref<Group>& plate, const std::string& words, double left, double y, double size) {
    constexpr double most = 190;  // up to the menu's cross
    auto text = newText(plate, words, 0, y, {.size = size, .color = white});
    // Fitted before it is placed: the left edge is reckoned from the width, so fitting afterwards
    // would shift it.
    fitWords(text, most);
    placeLeft(text, left);
    return text;
}

// Clears the plate before filling it, so it serves for the first drawing and for any later refresh
// alike.
void addStatus(const Ref<Group>& plate) {
    plate->clear();
    auto base = setImage(plate, "image/ui/menu/base_top.png", 0, 0, 0.5);
    // Three columns, reckoned from the left edge of the picture: the face around 45, the labels
    // from 92, the values from 212.
    double left = -base->shownWidth() / 2 + 10, words = left + 82, values = words + 120;
    auto face = makeHeroThum(plate, left + 35, 0, game.AVATAR, HeroThumbStyle::none());
    scaleToWidth(face, 70);

    if (game.NAME.empty()) game.NAME = "パーティ名未入力さん";
    addLine(plate, getWord("team") + "名:" + game.NAME, words, -28, 13);
    bool isHighest = game.LEVEL >= game.LEVEL_MAX;
    // At the highest level there is no next one to count towards, so the line reads "-/-" in place
    // of two numbers.
    auto number = [&](double value) { return isHighest ? "-" : numberText(value); };
    addLine(plate, getWord("teamlv"), words, -8, 12);
    addLine(plate, std::to_string(game.LEVEL), values, -8, 14);
    addLine(plate, getWord("team") + "EXP", words, 10, 12);
    addLine(plate, number(game.EXP) + "/" + number(game.NEXTEXP), values, 10, 12);
    addLine(plate, "ID", words, 28, 12);
    std::string id = std::to_string(game.AID);
    // The tap area takes in the label as well as the number, from the label column to 90 past the
    // start of the values; the small digits alone would be hard to hit.
    pushAround(addLine(plate, id, values, 28, 12), {words, 18, values + 90, 42}, [id](PressEvent&) {
        copyToPasteboard(id);
        makeNotice("IDをコピーしました");
    });
}

// --- small windows ---------------------------------------------------------------------------------------

void addGems(const Ref<Group>& popup, const std::string& label, double number, double y, Color color) {
    addLine(popup, label, -115, y, 14);
    auto text = newText(popup, number_format(number), 0, y, {.size = 14, .color = color});
    placeRight(text, 95);
    addLine(popup, "個", 99, y, 12);
}

// The window stands at once with its title; the lines follow when the server has answered.
void openGemDetail(HomeScreen& home) {
    constexpr double height = 200;
    std::string gem = getWord("gem");
    auto popup = makePopupWindow(Group::make(home.gm.window_ui),
                                 {.height = height, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, gem + "の詳細", 0, -height / 2);
    home.ask("playerdata_proc.php", command("geminfo"), [=](const Value& reply) {
        // The sum is made here, not sent: 300 paid and 50 free show as 350. An amount that the
        // answer lacks counts as 0.
        double paid = reply["gem"].num(0), given = reply["gemfree"].num(0);
        addGems(popup, "有償入手分", paid, -45, white);
        addGems(popup, "無料入手分", given, -25, white);
        addGems(popup, "合計の" + gem + "数", paid + given, -5, {255, 230, 0});
        newText(popup, "※" + gem + "の使用時は有償" + gem + "が優先的に消費されます。", 0, 40,
                {.size = 10, .color = white, .width = 200});
    });
}

// One table after another; the first failure ends it.
void synchronise(std::vector<std::string> tables) {
    // The end of the chain: with no table left, success is told and the home is built again, so
    // that it shows the fresh data.
    if (tables.empty()) {
        makeNotice("データの同期を行いました");
        gameMaster().setView("mode_home");
        return;
    }
    // Taken from the back, so the tables load in the reverse of the order given: for {equips,
    // heroes, items} it is items, heroes, equips. The name is copied out before pop_back destroys
    // the element.
    std::string table = tables.back();
    tables.pop_back();
    // The next table starts from the answer to this one, so two are never loading at once. The
    // callback owns a copy of the rest. After a failure the home isn't reopened, and tables that
    // were reloaded before it are not put back.
    localDBreload(table, [tables](bool isDone) {
        isDone ? synchronise(tables) : makeNotice(getTextData(TextId::requestFailed));
    });
}

void openSynchronisation(HomeScreen& home) {
    constexpr double height = 150;
    auto popup = makePopupWindow(Group::make(home.gm.window_ui),
                                 {.width = 275, .height = height, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "データ同期", 0, -height / 2);
    newText(popup, getTextData(240066), 0, -20, {.size = 12, .color = white, .width = 200});
    auto start = makeGeneralButton(popup, "image/ui/button/button_y_l.png", 0, 38, "実行",
                                   {.size = 15, .scaleX = 0.65, .scaleY = 0.65});
    // The popup closes before the loading starts, so a second tap can't set off another run beside
    // the first.
    Push(start, [popup](PressEvent&) {
        popup->closeWindowFunc();
        synchronise({"equips", "heroes", "items"});
    });
}

void askForTitle() {
    showAlert("タイトルへ戻りますか？", {"はい", "いいえ"}, [](int selected) {
        // The index follows the order of the buttons: 0 is "はい". Swapping the two words would turn
        // the answer round.
        if (selected != 0) return;
        removeMenu();
        gameMaster().setView("mode_logo");
    });
}

// --- the list --------------------------------------------------------------------------------------------

struct Entry {
    std::string title;
    std::function<void()> action;
};

// Pages that the game doesn't have leave no gap.
std::vector<Entry> entriesOf(HomeScreen& home, const Ref<Group>& status) {
    // The order of the calls below is the order of the rows.
    std::vector<Entry> entries;
    auto add = [&](const std::string& title, std::function<void()> action) {
        entries.push_back({title, std::move(action)});
    };
    // The address is copied into the action, which runs long after this function has returned.
    auto addPage = [&](const std::string& title, const std::string& url) {
        if (!url.empty()) add(title, [url] { openURL(url); });
    };
    // These two pages depend on the server's master data, the ones added by addPage on the
    // settings. A missing field reads as "" and counts as no page.
    auto hasPage = [](const char* field) { return !game.APPMASTERS[field].text("").empty(); };
    const Setting& pages = setting();

    addPage("原作", pages.originURL);
    addPage("公式サイト", pages.officialURL);
    addPage("公式Twitter", pages.officialTwitterURL);
    add(getWord("gem") + "詳細", [&home] { openGemDetail(home); });
    add("パーティ名変更", [&home] { makeInputView(home, InputMode::name); });
    // The callback fills the plate at the top of this page again, so the player sees his change
    // when he comes back to the list.
    add(getWord("friend") + "設定",
        [&home, status] { openHelperChoice(home, [status] { addStatus(status); }); });
    if (hasPage("supurl")) add("ヘルプ", [&home] { supportFunc(home); });
    add("オプション", makeOptionWindow);
    // The window's function is looked up at the tap, not now, so it may be set after this list was
    // made.
    add("ログインボーナス", [&home] { callIf(home.loginBonusWindow); });
    add("引継ぎ設定", [&home] { openTransferSettings(home); });
    add("データ同期", [&home] { openSynchronisation(home); });
    addPage("利用規約", pages.appRuleURL);
    addPage("特定商取引法に基づく表示", pages.tokushohoURL);
    addPage("資金決済法に基づく表示", pages.kessaiURL);
    if (hasPage("creditURL")) add("クレジット", [&home] { creditFunc(home); });
    add("タイトルへ", askForTitle);
    return entries;
}

void addEntry(const Ref<Group>& row, const Entry& entry) {
    auto base = setImage(row, "image/ui/menu/base_list.png", 0, 0, 0.5);
    auto title = newText(row, entry.title, 0, 0, {.size = 14});
    fitWords(title, base->shownWidth() - 20);
    placeLeft(title, -base->shownWidth() / 2 + 10);
    // The action is copied: `entry` is a reference that need not last beyond this call, while the
    // row stays.
    Push(row, [action = entry.action](PressEvent&) { action(); });
}

void addVersion(const Ref<Group>& menu, double y) {
    std::string words = "Ver " + setting().AppVersion + (setting().sandbox ? " (サンドボックス)" : "");
    auto text = newText(menu, words, 0, y, {.size = 10, .color = Color{200, 200, 200}});
    placeRight(text, screenWidth - 8);
    tweenFrom(text, {.time = 400, .delay = 200, .alpha = 0});
}

}  // namespace

// The home screen is kept by reference in the rows' actions. The heights are reckoned from header
// and footer: the plate takes 90 below the header, the list begins 4 further down and gets what
// remains above the back button.
void makeSettingWindow(HomeScreen& home) {
    constexpr double middle = screenWidth / 2, statusHeight = 90, barWidth = 6;
    double top = setting().HEADER_HEIGHT, listTop = top + statusHeight + 4;
    double bottom = screenHeight - setting().FOOTER_HEIGHT - 40;  // above the back button
    auto menu = Group::make(home.windows());
    addPageGround(menu);
    auto status = Group::make(menu, middle, top + statusHeight / 2 + 1);
    addStatus(status);
    auto list =
        RowList::make(menu, {.area = {middle, listTop, screenWidth, bottom - listTop},
                             .rowHeight = 38,
                             .bar = ScrollView::Bar{barWidth + 2, white, barWidth, Color{71, 71, 71}}});
    fillList(list, entriesOf(home, status), addEntry);
    addVersion(menu, bottom + 30);
    // The cross and the back button do the same: they remove the group, and with it the plate, the
    // list and the version line.
    setCloseButton(menu, screenWidth - 14, top + 12, [menu] { menu->remove(); });
    setBackButton(menu, [menu](PressEvent&) { menu->remove(); });
}
