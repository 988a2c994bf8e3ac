// The list of pieces that a hero could wear in one of his slots. Who taps one sees at once what would change;
// a second button puts it on.
#pragma once

#include "server/possessions.h"
#include "ui/main_screen.h"
#include "ui/row_list.h"
#include "windows/things/list_settings.h"

class GeneralButton;

class EquipChange {
public:
    struct Hearers {
        // What he would wear; the number 0 is nothing. Without a candidate: what he wears.
        std::function<void(const Equip* candidate)> onChoice;
        std::function<void()> onClose;
        std::function<void()> onWorn;  // he wears something else, and the list stays
    };
    EquipChange(MainScreen& screen, Hearers hearers) : screen_(screen), hearers_(std::move(hearers)) {}

    void open(const Ref<Group>& page, const Hero& hero, EquipSlot slot);

private:
    void fill();
    void addCell(const Ref<Group>& cell, const Equip& piece);
    void addMarks(const Ref<Group>& cell, const Equip& piece, const Value& item);
    void choose(const Equip& piece);
    void lookAt(const Equip& piece);
    void showChoice();
    void teach() const;
    void save();
    void endLesson();
    void close();

    MainScreen& screen_;
    Hearers hearers_;
    Hero hero_;
    Value master_;
    EquipSlot slot_ = EquipSlot::weapon;
    std::optional<ListSettings> settings_;
    int chosen_ = 0;          // the piece; `takeOff` for none
    std::size_t newest_ = 0;  // its place in the list
    Ref<Group> all_, content_;
    Ref<RowList> list_;
    Ref<GeneralButton> button_;
};

// As he would wear it: what he handles best is stronger in his hands.
Equip inHandsOf(const Value& heroMaster, Equip piece);
