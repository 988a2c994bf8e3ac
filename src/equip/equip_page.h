// EquipPage: the page about one piece of equipment, as its parts see it. They are built anew when the piece
// has changed, and lay their panels over the page's lower half.
#pragma once

#include "server/possessions.h"
#include "ui/main_screen.h"

class EquipPage {
public:
    explicit EquipPage(MainScreen& host) : screen(host) {}

    MainScreen& screen;
    Equip piece;
    Value item;  // its master row

    Ref<Group> page;
    Ref<Group> bands;       // where the piece grows; hidden while a panel lies over them
    bool hasGrown = false;  // told to whoever opened the page
    bool isStale = false;   // the page shows how things were
    std::function<void()> build;
    std::function<void()> showStats;  // the piece has changed in its place

    // The body of a panel, with its origin in the middle. Takes the place of the one before; its way back
    // builds a stale page anew, after `onClose`.
    Ref<Group> openPanel(const std::string& title, bool animate, std::function<void()> onClose = {});
    void closePanel();
    // The server refused what the page offered: `show` comes when this device knows the truth again. A piece
    // that is gone closes the page.
    void correct(std::function<void()> show);

private:
    Ref<Group> panel_;
};
