// How the player wants his lists of equipment and items: order, filters and columns. Each list has settings
// of its own, which the device keeps.
#pragma once

#include "ui/row_list.h"
#include "windows/things/owned.h"

#include <functional>

class ListSettings {
public:
    // `name`: "item", "equip", "equipChange" or that of another list, which is as wide as the page or
    // narrower.
    explicit ListSettings(std::string name, double width = screenWidth - 12);

    // Leaves what shall be seen, in its order.
    void apply(std::vector<Owned>& things) const;
    // What stands under a thumbnail: the value by which the list is ordered. "" for the usual order.
    std::string label(const Owned& thing) const;

    // How the cells lie in a list that begins there.
    RowList::Layout layout(double top, double height) const;
    // The list itself. The first cells of a new one slide in row by row, from the right and from the left in
    // turn.
    Ref<RowList> makeList(const Ref<Group>& parent, double top, double height, std::size_t count,
                          RowList::MakeRow makeCell, bool isNew = true) const;
    int columns() const;
    double thumbWidth() const;

    // The popup in which the player changes them; `onChange` comes when he has.
    void edit(const Ref<Group>& layer, std::function<void()> onChange);

private:
    bool isShown(const Value& item) const;
    std::string key() const { return entry_["orderField"].text("id"); }
    double cellWidth() const;
    bool isEquipList() const { return name_ != "item"; }

    const std::string name_;
    const double width_;
    Value entry_;
};

// The thumbnail in its cell, with name and label beneath.
Ref<ItemThumb> addListedThumb(const Ref<Group>& cell, const Owned& thing, const ListSettings& settings);
