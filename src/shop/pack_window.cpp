/*
 * Builds the window that shows a pack's contents before it is bought: a veil, a frame, a row for
 * each part, the total, the price and two buttons. Rows follow a running y, while price and
 * buttons stand at fixed distances from the centre. Closing is handled here, but what buying means
 * is left to the caller, who gets that button back.
 */
#include "shop/pack_window.h"

#include "shell/images.h"
#include "shell/shields.h"
#include "shop/gem_pack.h"
#include "ui/general_button.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/window.h"

namespace {

constexpr double middle = screenWidth / 2, centre = 170, width = 285, height = 200, inset = 28;
constexpr Color orange = {255, 170, 50};

// Texts are fitted before they are placed, since their edges depend on the final width. At most
// 105 + 120 = 225 of the 229 between the insets is used, so label and value don't meet.
void addLine(const Ref<Group>& layer, const std::string& label, const std::string& value, double y) {
    auto left = newText(layer, label, 0, y, {.size = 13, .color = white});
    fitWords(left, 105);
    placeLeft(left, middle - width / 2 + inset);
    auto right = newText(layer, value, 0, y, {.size = 13, .color = white});
    fitWords(right, 120);
    placeRight(right, middle + width / 2 - inset);
}

}  // namespace

Ref<Group> openPackWindow(const Ref<Group>& holder, const GemPack& pack) {
    auto shade = addVeil(holder);
    auto layer = Group::make(holder);
    makeGeneralWindow(layer, middle, centre, {.width = width, .height = height});
    // From 170 - 100 + 20 = 90 the first row comes to 114, the next ones 19 lower each. With four
    // rows the total stands at 197, above the price at 214; a fifth would push it to 216.
    double y = centre - height / 2 + 20;
    newText(layer, "内容確認", middle, y, {.size = 17, .color = orange});
    y += 24;
    for (const auto& [label, value] : pack.lines) {
        addLine(layer, label, value, y);
        y += 19;
    }
    scaleToWidth(setImage(layer, "image/ui/line/line.png", middle, y - 5), width - 2 * inset);
    addLine(layer, "合計", gemsText(pack.totalGem), y + 7);
    newText(layer, pack.fullPrice(), middle, centre + 44, {.size = 15, .color = white});

    auto cancelled = makeGeneralButton(layer, "image/ui/button/button_b.png", middle - 62, centre + 76,
                                       "キャンセル", {.scaleX = 0.75, .scaleY = 0.5});
    Push(cancelled, [=](PressEvent&) {
        popupWindow(layer, shade, middle, centre, 250, Popping::del, [holder] { holder->remove(); });
    });
    auto buy = makeGeneralButton(layer, "image/ui/button/button_y.png", middle + 62, centre + 76, "購入",
                                 {.scaleX = 0.75, .scaleY = 0.5});
    if (!pack.price) buy->changeEffect();
    popupWindow(layer, shade, middle, centre, 250, Popping::set);
    return buy;
}
