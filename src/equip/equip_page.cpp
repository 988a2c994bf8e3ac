/*
 * Lays one panel at a time over the equipment page and brings the page back when it closes. The
 * bands are hidden as long as a panel is open. After a refusal, correct() loads the piece again
 * before anything more is shown.
 */
#include "equip/equip_page.h"

#include "engine/tween.h"
#include "server/loaders.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double width = 0.95 * screenWidth, height = 190;

// Drops in as a line and unfolds.
void unfold(const Ref<Group>& body) {
    // The line arrives within 200 ms, rests for 50 and opens to its full height by 450.
    double y = body->y;
    body->yScale = 0.01;
    tweenFrom(body, {.time = 200, .ease = Ease::outExpo, .y = y - 50, .alpha = 0.5});
    tweenTo(body, {.time = 200, .delay = 250, .ease = Ease::outExpo, .yScale = 1});
}

}  // namespace

Ref<Group> EquipPage::openPanel(const std::string& title, bool animate, std::function<void()> onClose) {
    // The panel before goes without its `onClose`, which only its back button calls.
    del(panel_);
    bands->visible = false;
    panel_ = Group::make(page);
    setBackButton(panel_, [this, onClose = std::move(onClose)](PressEvent&) {
        callIf(onClose);
        closePanel();
    });
    auto body = Group::make(panel_, screenWidth / 2, screenHeight / 2 + 45);
    touchOff(makeGeneralWindow(body, 0, 0, {.width = width, .height = height}));
    auto plate = setWindowTitle(body, title, 0, -height / 2);
    plate->xScale = plate->yScale = 0.8;
    placeLeft(plate, -width / 2 + 4);
    if (animate) unfold(body);
    return body;
}

void EquipPage::correct(std::function<void()> show) {
    setTopValue(true);
    doubtPossessions();
    // The closure keeps the page it began with. If that is gone when the answer comes, nothing
    // else is touched.
    settleDoubts([this, page = page, show = std::move(show)] {
        if (!alive(page)) return;
        Equip now = loadEquipsData(piece.id);
        // A number of 0 means that the piece no longer exists.
        if (now.no) {
            piece = now;
            return show();
        }
        build();
        makeNotice("装備データがありません");
    });
}

void EquipPage::closePanel() {
    del(panel_);
    bands->visible = true;
    if (isStale) build();
}
