// ChoiceList: a column of buttons in the lower half of a developer's screen, of which one is chosen.
#pragma once

#include "ui/row_list.h"

class ChoiceList {
public:
    static constexpr double top = 270, height = 210;  // of all columns
    static constexpr double buttonHeight = 35;

    struct Look {
        double x;      // the middle of the column
        double width;  // of a button
        Color chosen;
        double popTime = 0, popDelay = 0;  // ms: how a button springs in, later than the one above it
    };
    ChoiceList(const Ref<Group>& parent, Look look);

    // `draw` puts on each plate what it shows; it is asked again when the choice changes.
    void fill(std::size_t count, RowList::MakeRow draw, std::function<void(std::size_t)> onPress,
              bool popsIn = true);
    std::size_t count() const { return count_; }
    std::optional<std::size_t> chosen() const { return chosen_; }
    void choose(std::optional<std::size_t> place);
    void scrollTo(std::size_t place, double ms = 400);

private:
    void make(const Ref<Group>& row, std::size_t place);

    Look look_;
    Ref<RowList> list_;
    std::size_t count_ = 0;
    std::optional<std::size_t> chosen_;
    RowList::MakeRow draw_;
    std::function<void(std::size_t)> onPress_;
    bool popsIn_ = false;
};

// A small text on a dark strip along the lower edge of a button.
void addCaption(const Ref<Group>& button, const std::string& text, double width);
