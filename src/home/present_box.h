// The box of presents over the home: what waits for the player, taken one by one or all at once, and what he
// has taken before.
#pragma once

#include "home/home_screen.h"
#include "ui/row_list.h"

struct Present;

class PresentBox {
public:
    // `onReceived`: something was taken out.
    PresentBox(HomeScreen& home, std::function<void()> onReceived);

    void open();

private:
    enum class Mode { waiting, history };

    // After "received all" the answer closes the box.
    void reload(Mode mode, bool closes = false);
    void show(const Value& reply);
    void addButtons(bool isAnyWaiting);
    void addNote(const Value& reply);
    void showRow(const Ref<Group>& row, const Present& present, std::size_t index);
    void flipMode();

    // A present, or all.
    void receive(std::optional<int> id);
    void showReceived(const Value& reply, bool all);

    HomeScreen& home_;
    std::function<void()> onReceived_;
    Mode mode_ = Mode::waiting;
    bool isEntering_ = false;  // rows that come into view later are there at once
    Ref<Group> box_;
    Ref<RowList> list_;
};
