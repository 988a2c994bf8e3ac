/*
 * Shows a column of plates through a RowList and keeps which one is chosen. fill stores the
 * caller's draw and press functions, and the list then calls make for a row, both on filling and
 * when choose refreshes it. A press only reports the place to the caller, who has to call choose
 * if the mark is to move. Filling again drops the choice, so it must be set anew afterwards.
 */
#include "devtools/choice_list.h"

#include "engine/tween.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

constexpr double barWidth = 5, gap = 5;
constexpr Color orange = {230, 130, 20}, darkGrey = {60, 60, 60};

}  // namespace

ChoiceList::ChoiceList(const Ref<Group>& parent, Look look)
    : look_(look),
      list_(RowList::make(parent, {.area = {look.x, top, look.width + 3 * barWidth, height},
                                   .rowHeight = buttonHeight + gap,
                                   .bar = ScrollView::Bar{barWidth, white, barWidth, darkGrey}})) {}

void ChoiceList::fill(std::size_t count, RowList::MakeRow draw, std::function<void(std::size_t)> onPress,
                      bool popsIn) {
    count_ = count;
    chosen_.reset();
    draw_ = std::move(draw);
    onPress_ = std::move(onPress);
    popsIn_ = popsIn;
    list_->fill(count, [this](const Ref<Group>& row, std::size_t place) { make(row, place); });
    // Rows made while fill runs spring in; a row that choose redraws later appears at once.
    popsIn_ = false;
}

void ChoiceList::make(const Ref<Group>& row, std::size_t place) {
    auto button = Group::make(row);
    double left = -look_.width / 2, upper = -buttonHeight / 2;
    Rectangle::make(button, left, upper, look_.width, buttonHeight, orange, 2);
    if (chosen_ == place) Rectangle::make(button, left, upper, look_.width, buttonHeight, look_.chosen, 2);
    draw_(button, place);
    Push(button, [this, place](PressEvent&) { onPress_(place); });
    if (popsIn_)
        tweenFrom(button, {.time = look_.popTime,
                           .delay = look_.popDelay * double(place),
                           .ease = Ease::outBack,
                           .xScale = 0.9,
                           .yScale = 0.9,
                           .alpha = 0.5});
}

void ChoiceList::choose(std::optional<std::size_t> place) {
    // The new choice is stored before either row is refreshed, since make compares chosen_ with
    // the place it draws.
    auto before = std::exchange(chosen_, place);
    if (before) list_->refresh(*before);
    if (place) list_->refresh(*place);
}

void ChoiceList::scrollTo(std::size_t place, double ms) {
    // For place 3 the middle is 3.5 * 40 = 140, and 49 is taken off so that the row doesn't stick
    // to the upper edge: 91.
    double middle = (double(place) + 0.5) * (buttonHeight + gap);
    list_->scroll()->setYpos(middle - 1.4 * buttonHeight, ms);
}

void addCaption(const Ref<Group>& button, const std::string& text, double width) {
    constexpr double strip = 11;
    double top = ChoiceList::buttonHeight / 2 - strip;
    Rectangle::make(button, -width / 2, top, width, strip, {0, 0, 0, 150}, 2);
    fitWidth(newText(button, text, 0, top + strip / 2, {.size = 9, .color = white}), width - 5);
}
