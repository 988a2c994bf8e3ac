/*
 * Builds the page of one piece from the stored tables and builds it anew after each change. `open`
 * fixes the piece, its master row and the listeners, lays a ground and calls `build`. The bands
 * and the skills share `page_` and reach back to this window through its `build` and `showStats`
 * callbacks. Closing removes page and ground before the listener hears of it.
 */
#include "equip/equip_window.h"

#include "equip/equip_preview.h"
#include "server/equip_type.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "windows/things/sell_window.h"

// Both callbacks hold `this`, so the window must stay at its address as long as `page_` is used.
EquipWindow::EquipWindow(MainScreen& screen) : page_(screen) {
    page_.build = [this] { build(); };
    page_.showStats = [this] { fillStats(); };
}

void EquipWindow::open(int id, Hearers hearers) {
    Equip piece = loadEquipsData(id);
    if (!piece.no || !getITEMMASTER(piece.no).has("type")) return;
    page_.piece = piece;
    page_.item = getITEMMASTER(piece.no);
    // Reset here and not in `build`, which also runs after a change and must keep the mark for
    // `onClose`.
    page_.hasGrown = false;
    hearers_ = std::move(hearers);
    ground_ = Group::make(page_.screen.listGroup);
    touchOff(setImage(ground_, "image/ui/bg/chara.png", screenWidth / 2, screenHeight / 2, 0.5));
    showFooterBG(ground_);
    build();
}

void EquipWindow::close() {
    del(page_.page);
    del(ground_);
    // The listener is taken out before it is called, so a second close tells nobody, and it may
    // open this window again.
    callIf(std::exchange(hearers_.onClose, nullptr), page_.hasGrown);
}

void EquipWindow::build() {
    del(page_.page);
    Equip piece = loadEquipsData(page_.piece.id);
    if (!piece.no) {  // sold meanwhile
        // A piece that is gone counts as a change too, so `onClose` hears true.
        page_.hasGrown = true;
        return close();
    }
    page_.piece = piece;
    page_.isStale = false;
    page_.page = Group::make(page_.screen.gameGroup);
    double top = setting().HEADER_HEIGHT;
    touchOff(Rectangle::make(page_.page, 0, top, screenWidth, screenHeight - setting().FOOTER_HEIGHT - top,
                             {0, 0, 0, 3}));
    addEquipPreview(page_.page, page_.piece, page_.item);
    addStatus();
    // Must stand before the bands are added, since they make their groups in it.
    page_.bands = Group::make(page_.page);
    proficiency_.addBand();
    evolution_.addBand();
    slots_.addBand();
    setBackButton(page_.page, [this](PressEvent&) { close(); });
    addSale();
    callIf(hearers_.onBuilt);
}

void EquipWindow::addStatus() {
    auto plate = Group::make(page_.page, 233, 111);
    setImage(plate, "image/ui/hero/status_base.png", 0, 0, 0.5);
    leftLabel(plate, promotedName(page_.item["name"].text(""), page_.piece.color), -74, -63, 14, white, 146);
    stats_ = Group::make(plate);
    fillStats();
    skills_.addStrip(plate);
}

// Clears only `stats_`, so the values can be redrawn through `showStats` without building the page
// anew.
void EquipWindow::fillStats() {
    stats_->clear();
    const Equip& piece = page_.piece;
    Rectangle::make(stats_, -80.5, -52.5, 161, 15, tone::total);
    leftLabel(stats_, getWord("power") + " " + std::to_string(piece.power), -74, -45, 12, tone::power);

    std::vector<std::pair<std::string, double>> lines;
    for (const StatusName& stat : getStatusName()) {
        bool isHealth = stat.key == "maxhp";
        if (stat.type == StatusName::Kind::base || piece.stat(stat.key) <= 0) continue;
        if (isHealth && piece.isWeapon()) continue;
        lines.emplace_back(isHealth ? "HPボーナス" : stat.name, piece.stat(stat.key));
    }
    auto list = RowList::make(
        stats_, {.area = {0, -36, 156, 77}, .rowHeight = 11, .bar = ScrollView::Bar{2, tone::what, 2}});
    fillList(list, std::move(lines), [](const Ref<Group>& row, const std::pair<std::string, double>& line) {
        leftText(row, line.first, -74, 0, 9.5, tone::faint);
        rightText(row, numberText(line.second), 68, 0, 10);
    });
}

void EquipWindow::addSale() {
    if (!tutorialEndCheck()) return;
    auto button =
        makeGeneralButton(page_.page, "image/ui/button/button_r.png", 284, 403, "売却", {.size = 13});
    Push(button, [this](PressEvent&) {
        makeSellWindow(page_.screen, {Owned::of(page_.piece)}, [this] {
            // Copied first, because `close` calls `onClose`, and a listener that opens another
            // piece there would replace `hearers_`.
            auto onSold = hearers_.onSold;
            close();
            callIf(onSold);
        });
    });
}
