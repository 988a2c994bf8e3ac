/*
 * Opens and closes the windows that share this base, and reports once, after the closing
 * transition, whether something has changed.
 */
#include "equip/growth_window.h"

#include "shell/game_master.h"
#include "ui/popup.h"

void GrowthWindow::begin(std::function<void(bool)> onClose) {
    onClose_ = std::move(onClose);
    hasChanged_ = false;
    del(all_);
    all_ = Group::make(screen_.gm.front_ui);
}

void GrowthWindow::close() {
    auto onClose = std::exchange(onClose_, nullptr);
    if (!onClose) return;  // on its way already
    // Copies are captured, so a new `begin` meanwhile cannot alter this report.
    closePopupWindowTransition(all_, "", [all = all_, onClose, hasChanged = hasChanged_] {
        all->clear();
        onClose(hasChanged);
    });
}
