// ItemListWindow: a grid of whatever its opener puts together, in the player's order, on the page or in a
// window of its own: to take one thing, or so many of several. What the player has stands on the hero screen
// (hero/possession_list.h).
#pragma once

#include "shell/view.h"
#include "windows/things/list_settings.h"

class Popup;

// Without a thing it is a plain button, which comes first.
struct ItemListRow {
    Owned thing = {};
    std::function<void()> pushFunc = {};  // takes the tap, in place of the list
    std::string type = {};  // "testAdd": a button that gives a developer a weapon; players don't see it
};

// Members stand in the order in which they must be named.
struct ItemListStyle {
    double y = 245, height = screenHeight - 200;
    std::string sortName = "basis";      // under which the player's settings are kept
    bool multiSelect = false;            // each stack tells how many of it are chosen, see `setText`
    bool window = false;                 // in a popup
    std::function<void()> endFunc = {};  // after each build
};

class ItemListWindow final : public Group {
public:
    // After a button without a thing the list closes.
    using Pick = std::function<void(const Owned& thing)>;
    ItemListWindow(View& view, std::vector<ItemListRow> rows, Pick onPick, ItemListStyle style);

    void makeFunc();  // builds the grid anew
    // "3/12" on a stack of twelve.
    void setText(int no, int chosen);
    void closeWindowFunc();

private:
    void addCell(const Ref<Group>& cell, const ItemListRow& row);
    void answer(const ItemListRow& row);
    void grantWeapon(const ItemListRow& row);

    View& view_;
    std::vector<ItemListRow> rows_;
    const Pick onPick_;
    const ItemListStyle style_;
    std::map<int, int> chosen_;  // by the item's number
    std::optional<ListSettings> settings_;
    Ref<Popup> popup_;
    Ref<Group> content_;
    Ref<RowList> list_;
};

Ref<ItemListWindow> makeItemListWindow(View& view, const Ref<Group>& parent, std::vector<ItemListRow> rows,
                                       ItemListWindow::Pick onPick, ItemListStyle style = {});
