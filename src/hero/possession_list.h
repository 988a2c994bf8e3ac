// The tabs of the hero screen that show what the player has: equipment or items, by category, in the
// order that the player wants. A tap opens the window about one thing; from there he leafs through the list.
#pragma once

#include "equip/equip_window.h"
#include "server/local_store.h"
#include "ui/main_screen.h"
#include "ui/row_list.h"
#include "windows/things/item_info.h"
#include "windows/things/list_settings.h"

class PossessionList {
public:
    enum class Kind { equip, item };
    PossessionList(MainScreen& screen, Kind kind) : screen_(screen), kind_(kind) {}

    void build(const Ref<Group>& page);
    void scrollToTop();
    void forgetCategory() { category_ = 0; }

private:
    // After a change: where the player was, or where that piece stands.
    void rebuild(int piece = 0);
    void addTabs();
    void addCount();
    void addList(bool isNew);
    void addCell(const Ref<Group>& cell, std::size_t index);
    // Several pieces are chosen, and sold at once.
    void startSale(bool isOn);
    void choose(const Owned& thing);
    void showSale();
    void sellChosen();
    void open(std::size_t index);
    void openInfo(std::size_t index, ItemInfoStyle style);
    void leafTo(std::size_t index, bool animate);
    void askForRoom();
    void buyRoom();

    MainScreen& screen_;
    EquipWindow equipWindow_{screen_};
    const Kind kind_;
    std::size_t category_ = 0;
    std::optional<ListSettings> settings_;
    std::vector<Owned> things_;
    bool isSelling_ = false;
    std::set<int> chosen_;
    Ref<Group> page_, listPart_, salePanel_, info_;
    Ref<RowList> list_;
};
