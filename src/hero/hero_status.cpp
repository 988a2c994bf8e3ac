/*
 * Draws the status plate: the name, a button, and four panels of which exactly one is visible.
 * build() makes the panels and draws the two that rest on the master row once and for all. The
 * other two, main values and bonuses, are refilled by compare() from power_ and sheet_, which
 * show() stores first. Refilling keeps the groups themselves, so the panel that the player has
 * turned to stays in view.
 */
#include "hero/hero_status.h"

#include "hero/hero_nature.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/row_list.h"

namespace {

// Measured from the middle of the plate. Lines are 148 wide, and the strip of 161 behind the
// heading leaves 6.5 on either side.
constexpr double left = -74, right = 74;
constexpr double headTop = -52.5, headHeight = 21;  // the strip beneath the name

void addHeading(const Ref<Group>& panel, const std::string& words, double size = 13, Color color = white) {
    Rectangle::make(panel, -80.5, headTop, 161, headHeight, tone::total);
    leftLabel(panel, words, left, headTop + headHeight / 2, size, color, right - left);
}

// `value` is text ready to show, while `change` stays a number because its sign chooses the
// colours. 0 means no mark at all.
struct Line {
    std::string name, value;
    double change = 0;
};

// The row's origin is at its middle height, so it reaches from -height / 2 to height / 2.
void addLine(const Ref<Group>& row, const Line& line, double height, double size) {
    bool isBetter = line.change > 0;
    if (line.change)
        Rectangle::make(row, left - 3, -height / 2, right - left + 6, height - 1,
                        isBetter ? tone::better : tone::worse, 3);
    leftText(row, line.name, left, 0, size - 0.5, line.change ? tone::ink : tone::faint);
    double end = right;
    if (line.change) {
        auto change = rightText(row, (isBetter ? "+" : "") + numberText(line.change), right, 0, size,
                                isBetter ? setting().fontColorUp : setting().fontColorDown);
        // The change takes the right edge and the value moves left to make room: a change 20 wide
        // puts the value's end at 74 - 20 - 1 = 53.
        end -= change->shownWidth() + 1;
    }
    rightText(row, line.value, end, 0, size);
    Rectangle::make(row, left, height / 2 - 0.5, right - left, 0.5, {200, 160, 110, 150});
}

void addLines(const Ref<Group>& panel, std::vector<Line> lines, double height, double size) {
    // The strip of the heading ends at -52.5 + 21 = -31.5, and the list starts just beneath it.
    auto list = RowList::make(
        panel,
        {.area = {0, -31, 2 * right + 8, 95}, .rowHeight = height, .bar = ScrollView::Bar{2, tone::what, 2}});
    fillList(list, std::move(lines),
             [=](const Ref<Group>& row, const Line& line) { addLine(row, line, height, size); });
}

Ref<Group> addNature(const Ref<Group>& plate, const Value& master) {
    auto panel = Group::make(plate);
    addHeading(panel, "基礎ステータス");
    // Seven lines at a pitch of 13.5 run from -22 to 59.
    double y = -22;
    for (const BaseStat& stat : baseStatusList) {
        addBaseStat(panel, stat, master, left, y, 110);
        y += 13.5;
    }
    return panel;
}

// Two staggered rows for weapons, and two for what protects.
Ref<Group> addUsable(const Ref<Group>& plate, const Value& master) {
    auto panel = Group::make(plate);
    addHeading(panel, "使用可能装備");
    constexpr double pitch = 29, size = 24;
    // Column 2 is the middle of the panel, so columns 0 to 4 run from -58 to 58.
    auto add = [&](int type, double column, double y) {
        addTypeSign(panel, type, master, (column - 2) * pitch, y, size);
    };
    // Odd types stand in the upper row and even ones half a column further in the lower: type 1 at
    // -58, type 2 at -43.5, type 9 at 58.
    for (int type = 1; type <= 9; type++)
        add(type, (type - 1) / 2.0, type % 2 ? -16 : 6);
    // Column 2 stays empty and parts the 100s on the left from the 200s on the right. 102 and 202
    // then sit beneath the gap of their pairs.
    for (auto [type, column] : {std::pair{101, 0}, {103, 1}, {201, 3}, {203, 4}})
        add(type, column, 31);
    add(102, 0.5, 53);
    add(202, 3.5, 53);
    return panel;
}

}  // namespace

void HeroStatus::build(const Ref<Group>& page, const Hero& hero, const Value& sheet, const Value& master) {
    auto plate = Group::make(page, 233, 111);
    auto base = setImage(plate, "image/ui/hero/status_base.png", 0, 0, 0.5);
    leftLabel(plate, master["name"].text(""), left, -63, 14, white,
              std::min(base->shownWidth() - 30, 95.0));  // beside the button
    // Both groups must exist before show(), which clears and fills them.
    main_ = Group::make(plate);
    bonus_ = Group::make(plate);
    show(hero, sheet);
    std::array panels = {main_, bonus_, addNature(plate, master), addUsable(plate, master)};
    // The first panel is the one shown at the start, and the order in the array is the order of
    // turning.
    for (std::size_t i = 1; i < panels.size(); i++)
        panels[i]->visible = false;
    auto button = makeGeneralButton(plate, "image/ui/button/button_b.png", 56, -62, "表示切替",
                                    {.size = 10, .scaleX = 0.38, .scaleY = 0.3});
    Push(button, [panels](PressEvent&) {
        // No index is kept: the visible panel tells where the turn stands. One of them must
        // therefore be visible at any time, or the search would end behind the array. After the
        // fourth comes the first.
        auto shown = std::size_t(std::ranges::find(panels, true, &Group::visible) - panels.begin());
        panels[shown]->visible = false;
        panels[(shown + 1) % panels.size()]->visible = true;
    });
}

void HeroStatus::show(const Hero& hero, const Value& sheet) {
    power_ = hero.power;
    sheet_ = sheet;
    // Two empty pieces differ in nothing, so this draws the plain values.
    compare({}, {});
}

void HeroStatus::compare(const Equip& worn, const Equip& candidate) {
    std::vector<Line> main, bonus;
    for (const StatusName& stat : getStatusName()) {
        const Value& value = sheet_[stat.key];
        // 30 on the candidate against 45 on the worn piece gives -15. The value beside it stays
        // the one from the sheet.
        double change = candidate.stat(stat.key) - worn.stat(stat.key);
        if (value.isAbsent()) continue;
        if (stat.type == StatusName::Kind::main) main.push_back({stat.name, value.text(""), change});
        // A bonus of 0 gets a line only when the candidate would change it.
        if (stat.type == StatusName::Kind::bonus && (value.num(0) > 0 || change != 0))
            bonus.push_back({stat.name, "+" + value.text(""), change});
    }
    main_->clear();
    // The power is the one from show(); trying on a piece doesn't work it out anew.
    addHeading(main_, getWord("power") + " " + std::to_string(power_), 17, tone::power);
    addLines(main_, std::move(main), 18, 12);
    bonus_->clear();
    addHeading(bonus_, "装備ボーナス");
    addLines(bonus_, std::move(bonus), 15, 11);
}
