/*
 * Shows a long list by keeping only the rows near the visible area. A fill throws away the old
 * rows and builds a new holder with a head, a foot and a scroll view of the full height. From then
 * on makeVisible compares the scroll position with the rows at hand on each frame, removes the far
 * ones and has makeRow_ draw those that are missing. The rows_ map is the record of what exists,
 * and refresh and row work from it alone.
 */
#include "ui/row_list.h"

#include "shell/game_master.h"
#include "shell/sound_effects.h"

Ref<RowList> RowList::make(const Ref<Group>& parent, Layout layout) {
    auto list = std::make_shared<RowList>();
    list->layout_ = layout;
    parent->insert(list);
    // An empty fill, so that head, foot and scroll exist before the first real one.
    list->fill(0, {});
    // The plain pointer keeps the callback from owning the list.
    onEachFrame(list, [list = list.get()] { list->makeVisible(); });
    return list;
}

void RowList::fill(std::size_t count, MakeRow make, bool keepsPlace) {
    if (ended()) return;
    // Read before the old holder is deleted.
    double place = keepsPlace && scroll_ ? scroll_->getYpos() : 0;
    count_ = count;
    makeRow_ = std::move(make);
    rows_.clear();
    del(holder_);
    holder_ = Group::make(std::static_pointer_cast<Group>(shared_from_this()));
    content_ = Group::make(holder_, layout_.area.x, layout_.area.top);
    // Rounds up: 7 entries in 3 columns give (7 + 2) / 3 = 3 lines.
    std::size_t lines = (count + std::size_t(layout_.columns) - 1) / std::size_t(layout_.columns);
    double height = layout_.head + double(lines) * layout_.rowHeight;
    head_ = Group::make(content_);
    foot_ = Group::make(content_, 0, height);
    scroll_ = ScrollView::set({.group = content_,
                               .maskGroup = holder_,
                               .controlRect = layout_.area,
                               .scroll = layout_.bar,
                               .height = height + layout_.foot});
    scroll_->setYpos(place, 0);
    makeVisible();
    if (count > 0 && !keepsPlace) gameMaster().sound->play("sound/ui/list.wav");
}

void RowList::dropAll() {
    makeRow_ = nullptr;  // whatever it holds goes with the list
    Group::dropAll();
}

void RowList::refresh(std::size_t index) {
    auto shown = rows_.find(index);
    if (shown == rows_.end()) return;
    shown->second->clear();
    makeRow_(shown->second, index);
}

void RowList::refresh() {
    // Walks a copy, since a row's maker may change rows_; refresh(index) looks each one up again.
    for (const auto& [index, row] : std::map(rows_))
        refresh(index);
}

Ref<Group> RowList::row(std::size_t index) const {
    auto shown = rows_.find(index);
    return shown == rows_.end() ? nullptr : shown->second;
}

Point RowList::placeOf(std::size_t index) const {
    auto columns = std::size_t(layout_.columns);
    // With a width of 290 and 2 columns a cell is 145 wide, so index 3 lies at x = 1.5 * 145 - 145
    // = 72.5.
    double cell = layout_.area.width / double(columns);
    return {(double(index % columns) + 0.5) * cell - layout_.area.width / 2,
            layout_.head + (double(index / columns) + 0.5) * layout_.rowHeight};
}

// One line more at each end, so that nothing appears late.
void RowList::makeVisible() {
    if (count_ == 0) return;
    double top = (scroll_->getYpos() - layout_.head) / layout_.rowHeight;
    double lines = layout_.area.height / layout_.rowHeight;
    auto columns = std::size_t(layout_.columns);
    std::size_t first = std::size_t(std::max(0.0, std::floor(top) - 1)) * columns;
    std::size_t last = std::min(count_, std::size_t(std::max(0.0, std::ceil(top + lines) + 1)) * columns);
    std::erase_if(rows_, [&](auto& shown) {
        bool isFar = shown.first < first || shown.first >= last;
        if (isFar) shown.second->remove();
        return isFar;
    });
    for (std::size_t index = first; index < last; index++) {
        if (rows_.contains(index)) continue;
        Point place = placeOf(index);
        // Entered in rows_ before it is drawn, so row(index) already finds it inside makeRow_.
        auto row = rows_[index] = Group::make(content_, place.x, place.y);
        makeRow_(row, index);
    }
}
