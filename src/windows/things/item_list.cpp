/*
 * Shows things as a sortable grid, in a popup or straight in the parent. makeFunc() builds the
 * content and runs again whenever the sort settings are edited, so what must last, such as the
 * rows and the chosen counts, is kept in the window object. Rows without a thing act as buttons
 * and stand before the things. A press goes to answer(), which picks between the row's own
 * function and the list's.
 */
#include "windows/things/item_list.h"

#include "engine/device.h"
#include "engine/random.h"
#include "server/ask.h"
#include "server/local_store.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "windows/things/item_info.h"

namespace {

constexpr double middle = screenWidth / 2, pageWidth = screenWidth - 12, windowWidth = screenWidth - 16;

bool isForDevelopers() { return setting().sandbox || device().simulator; }

std::vector<ItemListRow> ordered(const std::vector<ItemListRow>& rows, const ListSettings& settings) {
    std::vector<ItemListRow> all;
    std::vector<Owned> things;
    for (const ItemListRow& row : rows) {
        // Rows without a thing keep their given order and escape the sorting. "testAdd" is left
        // out unless the settings or the device are a developer's.
        if (row.thing.no)
            things.push_back(row.thing);
        else if (row.type != "testAdd" || isForDevelopers())
            all.push_back(row);
    }
    settings.apply(things);
    // The settings sort bare things, so each is matched back to its row by number and id. That
    // pair must be unique among the rows, or the first row stands for both.
    for (const Owned& thing : things)
        all.push_back(*std::ranges::find_if(rows, [&](const ItemListRow& row) {
            return row.thing.no == thing.no && row.thing.id == thing.id;
        }));
    return all;
}

}  // namespace

ItemListWindow::ItemListWindow(View& view, std::vector<ItemListRow> rows, Pick onPick, ItemListStyle style)
    : view_(view), rows_(std::move(rows)), onPick_(std::move(onPick)), style_(std::move(style)) {}

Ref<ItemListWindow> makeItemListWindow(View& view, const Ref<Group>& parent, std::vector<ItemListRow> rows,
                                       ItemListWindow::Pick onPick, ItemListStyle style) {
    auto list = std::make_shared<ItemListWindow>(view, std::move(rows), std::move(onPick), std::move(style));
    // The list must be in a shared pointer and in its parent before makeFunc(), which calls
    // shared_from_this() and adds the children.
    parent->insert(list);
    list->makeFunc();
    return list;
}

void ItemListWindow::makeFunc() {
    auto self = std::static_pointer_cast<Group>(shared_from_this());
    // A second run keeps the popup and replaces just its content.
    if (style_.window && !popup_)
        popup_ = makePopupWindow(self, {.y = style_.y, .width = windowWidth, .height = style_.height});
    del(content_);
    // Inside the popup the origin is its centre. The shift cancels that, so the positions below
    // are screen positions in both cases.
    content_ = popup_ ? Group::make(popup_, -middle, -style_.y) : Group::make(self);
    settings_.emplace(style_.sortName, popup_ ? windowWidth - 12 : pageWidth);
    double top = style_.y - style_.height / 2, room = popup_ ? 12 : 0;
    auto rows = ordered(rows_, *settings_);
    // Counted before the rows are moved into the lambda: the arguments of a call have no fixed
    // order of evaluation.
    std::size_t count = rows.size();
    list_ = settings_->makeList(
        content_, top + room / 2, style_.height - room, count,
        [this, rows = std::move(rows)](const Ref<Group>& cell, std::size_t i) { addCell(cell, rows[i]); });
    auto sort = setImage(content_, "image/ui/button/system/sort.png", middle, top + style_.height + 18, 0.5);
    Push(sort, [this](PressEvent&) { settings_->edit(view_.gm.front_ui, [this] { makeFunc(); }); });
    // This comes after every rebuild, not just the first.
    callIf(style_.endFunc);
}

void ItemListWindow::addCell(const Ref<Group>& cell, const ItemListRow& row) {
    double width = settings_->thumbWidth();
    if (!row.thing.no) {
        newButton(cell, row.type == "testAdd" ? "(＋)" : "", 0, 0, 30, 30);
    } else {
        Owned shown = row.thing;
        // Just the copy loses its quantity, so the thumbnail does not show it beside the count
        // drawn below.
        if (style_.multiSelect) shown.qty = 0;
        addListedThumb(cell, shown, *settings_);
    }
    if (style_.multiSelect && row.thing.qty > 0) {
        // The strip covers the lower part of the cell: with a width of 60 it runs from 6 to 30,
        // with the text at 18. A number that setText() has not set counts as 0, as in "0/5".
        Rectangle::make(cell, -width / 2, 0.1 * width, width, 0.4 * width, {0, 0, 0, 180});
        newText(cell, std::to_string(chosen_[row.thing.no]) + "/" + std::to_string(row.thing.qty), 0,
                0.3 * width, {.size = 12, .color = white});
    }
    PressAction look = [this, thing = row.thing](PressEvent&) {
        makeItemInfoWindow(Group::make(view_.gm.front_ui), thing);
    };
    // The second action opens the info window; a row without a thing gets an empty one.
    Push(
        cell, [this, row](PressEvent&) { row.type == "testAdd" ? grantWeapon(row) : answer(row); },
        row.thing.no ? look : PressAction());
}

void ItemListWindow::answer(const ItemListRow& row) {
    // For a thing the row's own function wins. For a row without one it runs just when the list
    // has no `onPick_`.
    if (row.pushFunc && (row.thing.no || !onPick_)) return row.pushFunc();
    callIf(onPick_, row.thing);
    // Picking an empty row closes the list, while picking a thing leaves that to the receiver.
    if (!row.thing.no) closeWindowFunc();
}

void ItemListWindow::grantWeapon(const ItemListRow& row) {
    int no = 10100 + showRandom().between(0, 2);
    ask(view_.visit, "ranking/testVexPHP.php",
        "type@equipget&mid@" + std::to_string(game.AID) + "&qty@1&no@" + std::to_string(no),
        [=, self = shared_from_this(), this](const Value&) {
            // The pieces are loaded again before the answer, so the receiver works with the new
            // stock. `self` keeps the window object alive through both waits, and ended() drops
            // the answer if the list has gone meanwhile.
            localDBreload("equips", [=, this](bool) {
                if (self->ended()) return;
                makeNotice("武器を入手しました");
                answer(row);
            });
        },
        {.isDeed = true});
}

void ItemListWindow::setText(int no, int chosen) {
    // Counts are kept by number and not by id, so rows with the same number share one.
    chosen_[no] = chosen;
    list_->refresh();
}

void ItemListWindow::closeWindowFunc() { popup_ ? popup_->closeWindowFunc() : clear(); }
