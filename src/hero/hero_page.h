// The page of one hero: his living figure, what he can do, and what he wears.
#pragma once

#include "equip/equip_window.h"
#include "hero/equip_change.h"
#include "hero/hero_status.h"
#include "server/possessions.h"
#include "ui/main_screen.h"

class HeroPage {
public:
    // `onShown`: the page takes the place of what the screen showed. `onBack`: it has gone.
    HeroPage(MainScreen& screen, std::function<void()> onShown, std::function<void()> onBack);

    // Asks the server for his values first.
    void open(int no);
    void close();

private:
    void stay();
    void build(const Value& sheet);
    void drawCharaModel(const Hero& dressed);
    void addButtons();
    void addWorn();
    void openEquipChange(EquipSlot slot);
    void openEquip(int piece);
    void readAnew();
    void tryOn(const Equip* candidate);
    void askAutoEquip();
    void autoEquip();
    void tellAutoEquip(const Value& power);

    MainScreen& screen_;
    std::function<void()> onShown_, onBack_;
    Hero hero_;
    Value sheet_, master_;
    Ref<Group> page_, figure_;
    Ref<Group> worn_;  // the four slots, and the buttons beneath
    Ref<Image> ground_;
    HeroStatus status_;
    EquipChange change_;
    EquipWindow equipWindow_{screen_};
    EquipSlot changing_ = EquipSlot::weapon;
};
