/*
 * Builds three buttons in one row group; a press first relights the row and then calls `onTab`, so
 * the caller finds the new tab already lit.
 */
#include "ui/inventory_tabs.h"

#include "shell/setting.h"
#include "ui/general_button.h"
#include "ui/push.h"

Ref<Group> setInventoryTabs(const Ref<Group>& parent, const std::array<std::string, 3>& labels,
                            std::function<void(int tab)> onTab, InventoryTabsStyle style) {
    auto row = Group::make(parent, style.x.value_or(screenWidth / 2 + 42),
                           style.y.value_or(setting().HEADER_HEIGHT + 18));
    std::array<Ref<GeneralButton>, 3> tabs;
    // The middle button sits on the row's own x: the offsets are -72, 0 and 72.
    for (std::size_t i = 0; i < tabs.size(); i++)
        tabs[i] = makeGeneralButton(row, "image/ui/button/button_y.png", 72 * (double(i) - 1), 0, labels[i],
                                    {.size = 13});
    // Captured by value, so the press handlers keep the buttons they relight.
    auto light = [tabs](int lit) {
        for (int i = 0; i < int(tabs.size()); i++)
            i == lit ? tabs[std::size_t(i)]->resetEffect() : tabs[std::size_t(i)]->changeEffect();
    };
    for (int i = 0; i < int(tabs.size()); i++)
        Push(tabs[std::size_t(i)], [=](PressEvent&) {
            light(i);
            if (onTab) onTab(i);
        });
    if (style.selected) light(*style.selected);
    return row;
}
