/*
 * Lists the heroes of the local table in a popup and lets the player pick one as his avatar. A tap
 * on a row opens that hero's popup, and the button added there sends the choice to the server. The
 * answer redraws the player's status, tells the caller, closes the hero's popup and builds the
 * list anew. The handlers hold a shared pointer to the object, which keeps it alive as long as one
 * of them can still call it.
 */
#include "home/helper_choice.h"

#include "engine/clock.h"
#include "server/local_store.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/scroll_view.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"
#include "windows/friend_row.h"
#include "windows/hero_popup.h"

namespace {

// Positions count from the row's middle, so the mark sits 23 right of the row's left edge and 15
// below its top.
void markAsChosen(const Ref<FriendRow>& row) {
    auto mark = newText(row, "設定中", 0, 0,
                        {.size = 11, .color = Color{170, 255, 110}, .outline = setting().fontColor});
    mark->rotation = -30;
    mark->x = 23 - row->getWidth() / 2;
    mark->y = 15 - row->getHeight() / 2;
    repeatMotionB(mark, 800, {.alpha = 0.7});
    row->setSelectLine();
}

class HelperChoice : public std::enable_shared_from_this<HelperChoice> {
public:
    HelperChoice(HomeScreen& home, std::function<void()> onChange)
        : home_(home), onChange_(std::move(onChange)), heroPopup_(home) {}

    void build();

private:
    Ref<FriendRow> addRow(const Ref<Group>& list, double y, Value hero);
    void showHero(const Value& hero);
    void choose(const Value& hero);

    HomeScreen& home_;
    std::function<void()> onChange_;
    HeroPopup heroPopup_;
    Ref<Group> holder_;
};

// Runs again after a choice. The old list goes first, so that two don't lie on each other, and the
// mark moves because addRow compares with game.AVATAR anew.
void HelperChoice::build() {
    constexpr double height = 350, top = 22 - height / 2;
    del(holder_);
    holder_ = Group::make(home_.gm.front_ui);
    auto popup =
        makePopupWindow(holder_, {.width = 275, .height = height, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, getWord("friend") + "設定", 0, -height / 2);
    auto list = Group::make(popup, 0, top);
    std::vector<Ref<FriendRow>> rows;
    double y = 0;
    for (const Value& hero : getDBdataSQLite("heroes", {.order = "power DESC"})) {
        rows.push_back(addRow(list, y, hero));
        // Adds up the rows' heights: two rows of 50 have their middles at 25 and 75, and y ends at
        // 100, which the scroll view then takes as its height.
        y += rows.back()->shownHeight();
    }
    ScrollView::set({.group = list,
                     .maskGroup = Group::make(popup),
                     .controlRect = {0, top, screenWidth, screenHeight - 160},
                     .scroll = ScrollView::Bar{29, white, 2},  // within the window's frame
                     .height = y});
    every(2500, list, [rows] {
        for (const auto& row : rows)
            row->changeWeaponStatus();
    });
}

Ref<FriendRow> HelperChoice::addRow(const Ref<Group>& list, double y, Value hero) {
    auto row = makeFriendListItem(list, 0, 0, hero);
    // The scale must be set before shownHeight is read below, as the row's place is reckoned from
    // the scaled height.
    scaleToWidth(row, 258);  // within the window's frame
    row->y = y + row->shownHeight() / 2;
    // The saved avatar is plain text. Wrapped as a record, it goes through heroOf just like a row
    // of the table, and the two results can be compared.
    if (heroOf(hero) == heroOf(Value::object({{"avatar", game.AVATAR}}))) markAsChosen(row);
    Push(row, [self = shared_from_this(), hero](PressEvent&) { self->showHero(hero); });
    return row;
}

void HelperChoice::showHero(const Value& hero) {
    heroPopup_.open(game.AID, hero, [self = shared_from_this(), hero](const Ref<Group>& window) {
        // Converted from screen coordinates, so that the button lies 50 above the screen's lower
        // edge wherever the window has its origin.
        Point place = window->fromScreen({screenWidth / 2, screenHeight - 50});
        auto choose =
            makeGeneralButton(window, "image/ui/button/button_y.png", place.x, place.y, "設定", {.size = 14});
        Push(choose, [self, hero](PressEvent&) { self->choose(hero); });
    });
}

void HelperChoice::choose(const Value& hero) {
    // Hero 12 with 345 in equip3no is sent as "12-345", and without an equip3no as "12-0". The
    // server's own form of the avatar is kept if the reply has one, else the text that was sent.
    std::string avatar = hero["no"].text("") + "-" + hero["equip3no"].text("0");
    home_.ask("playerdata_proc.php", command("avatarSave", {{"data", avatar}}),
              [self = shared_from_this()](const Value&) {
                  callIf(self->home_.makePlayerStatus);
                  callIf(self->onChange_);
                  self->heroPopup_.close();
                  self->build();
                  makeNotice(getWord("friend") + "を変更しました");
              },
              {.keep = [avatar](const Value& reply) { game.AVATAR = reply["avatar"].text(avatar); }});
}

}  // namespace

void openHelperChoice(HomeScreen& home, std::function<void()> onChange) {
    // No one else keeps the object: this pointer ends with the line, and the copies in the rows'
    // handlers carry it on.
    std::make_shared<HelperChoice>(home, std::move(onChange))->build();
}
