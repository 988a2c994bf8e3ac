// RowList: a list of any length. Its rows are made when they come into view and go when they have left it, so
// that thousands scroll like ten.
//
//     list_ = RowList::make(window, {.area = {160, 96, 290, 285}, .rowHeight = 50});
//     fillList(list_, presents, [this](const Ref<Group>& row, const Present& present) { ... });
#pragma once

#include "shell/scroll_view.h"

class RowList final : public Group {
public:
    struct Layout {
        ScrollView::Place area;
        double rowHeight;  // from one row to the next
        int columns = 1;   // cells side by side, each a row's part of the width
        double foot = 0;   // room beneath the last row
        double head = 0;   // room above the first row
        std::optional<ScrollView::Bar> bar = ScrollView::normalBar();
    };
    static Ref<RowList> make(const Ref<Group>& parent, Layout layout);

    // The origin of a row is its middle.
    using MakeRow = std::function<void(const Ref<Group>& row, std::size_t index)>;
    // In place of what it showed; from the top, unless it keeps its place.
    void fill(std::size_t count, MakeRow make, bool keepsPlace = false);
    // Makes one row, or all that are in view, anew: what they show has changed.
    void refresh(std::size_t index);
    void refresh();

    // Beneath the last row, for a note; empty after each fill. Its origin is the middle of the foot's upper
    // edge.
    const Ref<Group>& foot() const { return foot_; }
    // Above the first row, for what stands before the list and scrolls with it; empty after each fill. Its
    // origin is the middle of the list's upper edge.
    const Ref<Group>& head() const { return head_; }
    const Ref<ScrollView>& scroll() const { return scroll_; }
    // The row when it is in view, else nothing.
    Ref<Group> row(std::size_t index) const;

protected:
    void dropAll() override;

private:
    void makeVisible();
    Point placeOf(std::size_t index) const;

    Layout layout_ = {};
    std::size_t count_ = 0;
    MakeRow makeRow_;
    Ref<Group> holder_, content_, head_, foot_;
    Ref<ScrollView> scroll_;
    std::map<std::size_t, Ref<Group>> rows_;
};

template <typename Entry, typename Make>
void fillList(const Ref<RowList>& list, std::vector<Entry> entries, Make make) {
    std::size_t count = entries.size();
    list->fill(count,
               [entries = std::move(entries), make = std::move(make)](const Ref<Group>& row, std::size_t i) {
                   if constexpr (std::is_invocable_v<Make, const Ref<Group>&, const Entry&, std::size_t>)
                       make(row, entries[i], i);
                   else
                       make(row, entries[i]);
               });
}
