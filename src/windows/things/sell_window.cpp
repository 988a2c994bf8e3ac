/*
 * A sale asks the server twice with the same list: first as a check, whose reply fills the
 * question, then for real once the player confirms. The second reply updates the stored
 * possessions and fills the closing popup, and onGone runs when that popup closes. A refusal at
 * either step loads the possessions anew and calls onGone only if something differs from what was
 * shown. The Sale is copied into the callbacks, so it lasts as long as the requests and popups
 * need it.
 */
#include "windows/things/sell_window.h"

#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/counting.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

// Holds the screen by reference, so the screen must outlive the callbacks that carry a copy.
struct Sale {
    MainScreen& screen;
    std::vector<Owned> things;
    std::function<void()> onGone;

    // Joins id, number and count: pieces 12 and 15 of number 340 give "12*340*1-15*340*1".
    // Equipment has a count of 0, which max turns into 1. The first thing decides the type for
    // all, so the list must be of one kind and not empty.
    std::string request(bool isPreview) const {
        std::string list;
        for (const Owned& thing : things)
            list += (list.empty() ? "" : "-") + std::to_string(thing.id) + "*" + std::to_string(thing.no) +
                    "*" + std::to_string(std::max(thing.qty, 1));
        return command(
            "sell",
            {{"type", things[0].isPiece() ? "eq" : "item"}, {"list", list}, {"check", int(isPreview)}});
    }
};

// Another device may have sold them meanwhile.
void learnWhatIsLeft(const Sale& sale) {
    doubtPossessions();
    // The visit is remembered from before the loading: if the player has left the screen by the
    // time it ends, onGone is not called.
    settleDoubts([sale, visit = sale.screen.visit] {
        auto isAsShown = [](const Owned& thing) {
            if (thing.isPiece()) {
                Equip piece = loadEquipsData(thing.id);
                // A piece must still exist and have the same wearer. One put on elsewhere counts
                // as changed, too.
                return piece.no && piece.heroNo == thing.piece.heroNo;
            }
            auto item = loadItemData(thing.no);
            return item && item->qty == thing.qty;
        };
        if (!visit->ended() && !std::ranges::all_of(sale.things, isAsShown)) sale.onGone();
    });
}

// The keys of "aqty" are ids for pieces, but item numbers for stacks.
void keepSale(const Value& reply, bool arePieces) {
    for (const auto& [key, left] : reply["aqty"].members()) {
        int number = Value(key).whole();
        if (arePieces) {
            saveEquip(Value::object({{"id", number}, {"viewflag", 0}}));
        } else {
            // The reply tells how many are left, while addItem takes a difference: with 30 owned
            // and 10 left it gets -20.
            addItem(number, left.whole() - ownedCount(number));
        }
    }
    // These come as amounts gained, so they are added as they are.
    for (const Value& item : reply["getitem"].items())
        addItem(item["no"].whole(), item["getqty"].whole());
}

// On a tray that holds two rows.
void addThings(const Ref<Group>& popup, const std::vector<Owned>& things) {
    // Seven things make (7 + 4) / 5 = 2 rows, at y -114 + 69 - 6 - 32 = -83 and 64 below, at -19.
    // The second row holds two, centred at x -26 and 26. A single thing is drawn larger, with more
    // room for its name.
    constexpr std::size_t perRow = 5;
    constexpr double trayTop = -114, trayHeight = 138, rowHeight = 64;
    Rectangle::make(popup, -134, trayTop, 268, trayHeight, tone::sunk, 6);
    double width = things.size() > 1 ? 46 : 60;
    double rows = double((things.size() + perRow - 1) / perRow);
    double first = trayTop + trayHeight / 2 - 6 - (rows - 1) * rowHeight / 2;
    for (std::size_t i = 0; i < things.size(); i++) {
        std::size_t inRow = std::min(perRow, things.size() - i / perRow * perRow);
        auto cell = Group::make(popup, (double(i % perRow) - double(inRow - 1) / 2) * 52,
                                first + double(i / perRow) * rowHeight);
        addOwnedThumb(cell, things[i], width);
        std::string name = getITEMMASTER(things[i].no)["name"].text("");
        fitWords(newText(cell, promotedName(name, things[i].piece.color), 0, width / 2 + 7,
                         {.size = 10, .color = white}),
                 things.size() > 1 ? 50 : 200);
    }
}

void addGold(const Ref<Group>& popup, const std::string& words, double y) {
    auto text = newText(popup, words, 8, y, {.size = 14, .color = white});
    auto icon = setImage(popup, "image/ui/general/icon_gold.png", 0, y);
    scaleToWidth(icon, 18);
    // The icon follows the measured text, so it stays 3 to the left of it however long the sum is.
    placeRight(icon, text->x - text->shownWidth() / 2 - 3);
}

void addReceived(const Ref<Group>& popup, const Value& items, double y) {
    // One row without a break: the sixth item stands at 110, as far right as the first stands
    // left.
    double x = -110;
    for (const Value& item : items.items()) {
        auto thumb = makeItemThum(popup, x, y, item["no"], {.qty = item["getqty"].num(1)});
        thumb->xScale = thumb->yScale = 0.8;
        x += 44;
    }
}

void showDone(const Sale& sale, const Value& reply, const Ref<Popup>& question) {
    double before = reply["bgold"].num(0), after = reply["agold"].num(0);
    // The question stays open beneath until this popup closes. Only then is the opener told that
    // the things are gone.
    auto popup = makePopupWindow(Group::make(sale.screen.gm.front_ui),
                                 {.height = 270, .close = PopupStyle::Close::cross, .onClose = [=] {
                                      question->closeWindowFunc();
                                      sale.onGone();
                                  }});
    setWindowTitle(popup, "売却完了！", 0, -135);
    newText(popup, "アイテムを売却しました", 0, -92, {.size = 15, .color = white});
    std::string gold = getWord("money");
    addGold(popup, "獲得" + gold + "：" + (after > before ? number_format(after - before) : "なし"), -58);
    // The old sum stands for a moment, then counts up to the new one. The local `after` hides the
    // timer function of that name, hence the leading colons below.
    if (after > before) {
        std::string words = "所持" + gold + "：";
        auto text = newText(popup, words + number_format(before), 0, -32,
                            {.size = 14, .color = Color{150, 220, 255}});
        ::after(500, text, [=] {
            countTo(text, before, after, 50, 15,
                    [=](double now) { text->setText(words + number_format(now)); });
        });
    }
    bool hasItems = !reply["getitem"].empty();
    newText(popup, hasItems ? "獲得アイテム：" : "獲得アイテム：無し", 0, -4, {.size = 14, .color = white});
    addReceived(popup, reply["getitem"], 36);
    auto ok = makeGeneralButton(popup, "image/ui/button/button_y.png", 0, 95, "OK", {.size = 14});
    Push(ok, [popup](PressEvent&) { popup->closeWindowFunc(); });
}

// The question is handed along because both outcomes must close it: a refusal at once, a success
// together with the closing popup.
void sell(const Sale& sale, const Ref<Popup>& question) {
    sale.screen.ask(
        "inventory.php", sale.request(false),
        [=](const Value& reply) {
            sale.screen.gm.sound->play("sound/sell.wav");
            setTopValue(true);
            showDone(sale, reply, question);
        },
        {.keep = [arePieces = sale.things[0].isPiece()](const Value& reply) { keepSale(reply, arePieces); },
         .onRefusal =
             [=](const Value&) {
                 question->closeWindowFunc();
                 makeNotice("すでに売却済みです");
                 learnWhatIsLeft(sale);
             },
         .isDeed = true});
}

// Nothing is sold yet. Closing this popup with the cross sends no request and leaves onGone
// uncalled.
void askFirst(const Sale& sale, const Value& preview) {
    auto popup = makePopupWindow(Group::make(sale.screen.gm.front_ui),
                                 {.height = 370, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "売却確認", 0, -185);
    newText(popup, "このアイテムを売却します。", 0, -150, {.size = 14, .color = white});
    newText(popup, "本当によろしいですか？", 0, -131, {.size = 14, .color = white});
    addThings(popup, sale.things);
    // The check gives the gold before and after as if sold: 500 and 620 show a price of 120.
    // Without a gain the line is left out.
    double price = preview["agold"].num(0) - preview["bgold"].num(0);
    if (price > 0) addGold(popup, "獲得" + getWord("money") + "：" + number_format(price), 45);
    if (!preview["getitem"].empty()) {
        newText(popup, "獲得アイテム：", 0, 68, {.size = 14, .color = white});
        addReceived(popup, preview["getitem"], 100);
    }
    auto decide = makeGeneralButton(popup, "image/ui/button/button_y.png", 0, 150, "決定", {.size = 14});
    Push(decide, [=](PressEvent&) { sell(sale, popup); });
}

}  // namespace

void makeSellWindow(MainScreen& screen, const std::vector<Owned>& things, std::function<void()> onGone) {
    // The request reads the first thing to find the type, so an empty list must stop here.
    if (things.empty()) return;
    Sale sale{screen, things, std::move(onGone)};
    screen.ask("inventory.php", sale.request(true), [sale](const Value& reply) { askFirst(sale, reply); },
               {.onRefusal = [sale](const Value& reply) {
                   makeNotice(refusalText(
                       reply, {{"equip", "装備中の物は売却できません"}, {"qty", "所持数が足りません"}}));
                   learnWhatIsLeft(sale);
               }});
}
