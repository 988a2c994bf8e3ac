/*
 * Asks the server for one hero's sheet and builds a window from it: status values, four slots of
 * equipment and, a moment later, his figure. `open` lays a shade over the screen at once and sends
 * the question; the reply leads to `build`, or to `fail` when it holds no `sum`. Shade and window
 * are children of `popup_`, so removing that group ends the popup. Callbacks that may come late
 * hold their own copy of it, because `open` puts a new group into the member.
 */
#include "windows/hero_popup.h"

#include "server/ask.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "ui/item_thumb.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/waiting_plate.h"
#include "ui/window.h"
#include "windows/posing_figure.h"

namespace {

constexpr double windowWidth = screenWidth - 30, windowHeight = 350;
// Places inside the window count from its middle: `top` is -175, and `-left` is the right edge.
constexpr double left = -windowWidth / 2, top = -windowHeight / 2;

void addPower(const Ref<Group>& plate, const std::string& power) {
    constexpr double y = -42;
    Rectangle::make(plate, -80.5, y - 10.5, 161, 21, tone::total);
    leftLabel(plate, getWord("power") + " " + power, -74, y, 14, tone::power, 148);
}

// `power` comes from the record the popup was opened with, not from the server's sheet. When it
// has no text, the bar for it is left out.
void addStatus(const Ref<Group>& window, const Value& sheet, const Value& power) {
    auto plate = Group::make(window, 65, top + 74);
    plate->xScale = plate->yScale = 0.9;
    auto base = setImage(plate, "image/ui/hero/status_base.png", 0, 0, 0.5);
    leftLabel(plate, getHEROMASTER(sheet["no"].whole())["name"].text(""), -74, -63, 13, white,
              base->shownWidth() - 30);

    if (auto total = power.text()) addPower(plate, *total);
    constexpr double listTop = -34, lineHeight = 12, listHeight = 99;  // eight whole lines
    auto list = Group::make(plate, 0, listTop);
    double y = lineHeight / 2;
    for (const StatusName& stat : getStatusName()) {
        // Skipped values don't move `y` on, so the list has no gaps: whatever is shown stands at
        // 6, 18, 30 and so on.
        if (stat.type == StatusName::Kind::base || sheet[stat.key].num(0) <= 0) continue;
        leftText(list, stat.name + "：", -74, y, 10.5, tone::faint);
        rightText(list, sheet[stat.key].text(""), 70, y, 11.5)->xScale = 0.8;
        y += lineHeight;
    }
    ScrollView::set({.group = list,
                     .maskGroup = Group::make(plate),
                     .controlRect = {0, listTop, 161, listHeight},
                     .scroll = ScrollView::Bar{5, tone::what, 2}});
}

// `key` serves twice: "equipWeapon" is the field with the item's number, and "equipWeaponData" the
// one with the values of that piece. `isWeapon` chooses between words for attack and words for
// defence.
struct SlotWords {
    const char *key, *icon;
    bool isWeapon = false;
};
constexpr std::array<SlotWords, 4> slots = {{{"equipWeapon", "ico_weapon", true},
                                             {"equipArmor", "ico_armor"},
                                             {"equipHelmet", "ico_helmet"},
                                             {"equipAcce", "ico_amulet"}}};

// An item number of 0 still gets a thumbnail, but the words beside it say that nothing is worn,
// and `piece` is not read for them.
void addPiece(const Ref<Group>& plate, int no, const Value& piece, bool isWeapon) {
    auto thumb =
        makeItemThum(plate, left + 31, 0, no,
                     {.attackType = "none", .lv = piece["lv"].whole(), .evo = piece["star"].whole()});
    thumb->fit(36);
    constexpr double words = left + 57, most = 195;
    if (!no) {
        leftText(plate, "装備していません", words, 0, 10);
        return;
    }
    auto line = [&](const std::string& text, double y) {
        leftText(plate, text, words, y, 10, tone::ink, most);
    };
    auto value = [&](const char* key) { return number_format(piece[key].num(0)); };
    // A piece that brings no `color` is named as one of colour 1.
    line(promotedName(getITEMMASTER(no)["name"].text(""), piece["color"].whole(1)), -13);
    line("熟練Lv：" + piece["lv"].text("0"), 0);
    line(isWeapon ? "物理攻撃力：" + value("atk") + "　魔法攻撃力：" + value("matk")
                  : "物理防御力：" + value("def") + "　魔法防御力：" + value("mr"),
         13);
}

// The plates stand at 9, 54, 99 and 144. Their picture is stretched to the height of one pitch, so
// that they meet without a gap; the last one ends at 166.5, above the window's edge at 175.
void addSlots(const Ref<Group>& window, const Value& sheet) {
    constexpr double pitch = 45;
    double y = 9;
    for (const SlotWords& slot : slots) {
        auto plate = Group::make(window, 0, y);
        auto base = setImage(plate, "image/ui/base/base.png", 0, 0, 0.46);
        base->yScale = pitch / base->height();
        auto icon = setImage(plate, std::string("image/ui/hero/ico/") + slot.icon + ".png", 118, 7, 0.35);
        icon->alpha = 0.45;
        Value piece = sheet[std::string(slot.key) + "Data"];
        // Without data for the slot there are just words and the pale icon. `addPiece` deals with
        // the other empty case, where data came but the number is 0.
        if (piece.isAbsent())
            leftText(plate, "装備していません", left + 20, 0, 10)->alpha = 0.8;
        else
            addPiece(plate, sheet[slot.key].whole(), piece, slot.isWeapon);
        y += pitch;
    }
}

// After a moment, so that the window opens without waiting for him.
void addFigure(const Ref<Group>& window, const Value& sheet) {
    constexpr double x = left + 67, feet = -13;
    auto waiting = newLoadingImg(window, x, feet - 50);
    // The closure has its own `window` and `sheet` and uses no member of HeroPopup, which may
    // belong to another hero by then.
    after(250, waiting, [=] {
        waiting->remove();
        int hero = sheet["no"].whole(), weapon = sheet["equipWeapon"].whole();
        // A figure needs a hero and a weapon; if either is 0, the failure is told in his place.
        // Armour and helmet may be 0 and are handed on as they are.
        if (!hero || !weapon) {
            newText(window, "キャラクターデータの\n読み込みに失敗しました", x, feet - 50,
                    {.size = 10, .color = white, .outline = Outline::Kind::dark});
            return;
        }
        makePosingFigure(window, hero,
                         dressedIn(weapon, sheet["equipArmor"].whole(), sheet["equipHelmet"].whole()),
                         {.x = x, .y = feet, .scale = 1.1, .width = 140, .height = 120});
    });
}

void addOwner(const Ref<Group>& window, const Value& hero) {
    if (auto name = hero["name"].text()) leftLabel(window, *name, left + 10, top + 14, 12, white, 115);
    if (auto lv = hero["lv"].text())
        leftLabel(window, getWord("teamlv") + "：" + *lv, left + 10, top + 27, 10.5);
}

}  // namespace

// `no` goes before `avatar` when a record has both. Without a dash `find` gives npos and `substr`
// keeps the whole text, so "10003" and "10003-2010001" both give 10003.
int heroOf(const Value& record) {
    std::string hero = record.has("no") ? record["no"].text("") : record["avatar"].text("");
    return Value(hero.substr(0, hero.find('-'))).whole();
}

void HeroPopup::open(int owner, const Value& hero, std::function<void(const Ref<Group>&)> onShown) {
    del(popup_);
    popup_ = Group::make(screen_.gm.front_ui);
    shade_ = Rectangle::make(popup_, 0, 0, screenWidth, screenHeight, {0, 0, 0, 120});
    ask(screen_.visit, "heropage.php",
        "proc@param&mid@" + std::to_string(game.AID) + "&cno@" + std::to_string(heroOf(hero)) + "&other@" +
            std::to_string(owner),
        [=, this, popup = popup_](const Value& reply) {
            // The popup may have been closed or replaced while the server was asked. The copy
            // tells whether the one that asked is still there; without this test a late reply
            // would build its hero into the popup of the next.
            if (!alive(popup)) return;
            if (!reply["sum"].isObject()) return fail();
            build(reply["sum"], hero, owner != game.AID);
            // After `build`, because `window_` is made there.
            if (onShown) onShown(window_);
        },
        {.onRefusal = [this](const Value&) { fail(); }, .onGiveUp = [this] { del(popup_); }});
}

void HeroPopup::fail() {
    del(popup_);
    makeNotice("通信エラー\n通信環境の良い所で再度お試し下さい");
}

void HeroPopup::build(const Value& sheet, const Value& hero, bool isForeign) {
    touchOff(shade_);
    // A tap on the shade closes the popup from here on and not while the reply is awaited, since
    // `close` works on the window made below.
    shade_->onTap = [this](TouchEvent&) {
        close();
        return true;
    };
    window_ = makeGeneralWindow(popup_, screenWidth / 2, screenHeight / 2 - 10,
                                {.width = windowWidth, .height = windowHeight});
    // Keeps taps on the window from reaching the shade behind it, which would close the popup.
    touchOff(window_);
    addStatus(window_, sheet, hero["power"]);
    addSlots(window_, sheet);
    addFigure(window_, sheet);
    if (isForeign) addOwner(window_, hero);
    // Values 1 to 3 have a picture, "tag1.png" to "tag3.png"; with another value there is no tag.
    if (int follow = hero["follow"].whole(); follow >= 1 && follow <= 3)
        placeLeft(setImage(window_, "image/ui/friend/tag" + std::to_string(follow) + ".png", 0, top, 0.5),
                  left - 10);
    setCloseButton(window_, -left - 10, top + 10, [this] { close(); });
    makePopupWindowTransition(window_);
}

void HeroPopup::close() {
    // The copy makes the end of the transition remove the popup that was closed, even if `open`
    // has put another into `popup_` meanwhile.
    closePopupWindowTransition(window_, "A", [popup = popup_] { popup->remove(); });
}
