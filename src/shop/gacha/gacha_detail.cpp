/*
 * Builds a popup around one scrolling list. The list's head holds the featured items, the table of
 * rates and a heading, and below it comes a row for each item in the gacha's content. The heights
 * of the head's parts are summed up before the list is made, because the list needs the size of
 * its head at once; the parts are then drawn at those same heights.
 */
#include "shop/gacha/gacha_detail.h"

#include "server/master_rows.h"
#include "shell/images.h"
#include "shop/gacha/pickup_panel.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/row_list.h"
#include "ui/title.h"

namespace {

constexpr double width = 0.9 * screenWidth, height = 380;
constexpr double rowHeight = 58, headingHeight = 30, rateHeight = 16;

// Must agree with what addRates draws. Five rates take 30 + 5 * 16 + 18 = 128; without rates both
// this and addRates leave the part out.
double ratesHeight(const Gacha& gacha) {
    return gacha.provide.empty() ? 0 : headingHeight + rateHeight * double(gacha.provide.size()) + 18;
}

void addHeading(const Ref<Group>& layer, const std::string& words, double y) {
    fitWidth(newLabel(layer, words, 0, y, 14), width - 40);
}

void addRates(const Ref<Group>& layer, const Gacha& gacha, double top) {
    if (gacha.provide.empty()) return;
    addHeading(layer, gacha.title + "の出現割合", top + 12);
    double y = top + headingHeight + 7;
    for (const Gacha::Rate& rate : gacha.provide) {
        auto name = leftText(layer, rate.name + "：", -60, y, 14, white, 110);
        // The figure is placed from the name's right end as shown, so it moves along with longer
        // names; 35 is the room for its digits.
        double right = name->x + name->shownWidth() / 2 + 35;
        rightText(layer, rate.par, right, y, 14, white);
        leftText(layer, "%", right + 2, y, 14, white);
        y += rateHeight;
    }
    auto line = setImage(layer, "image/ui/line/line.png", 0, y + 2);
    line->xScale = 0.6;
    line->yScale = 0.5;
}

void addContent(const Ref<Group>& row, int no) {
    constexpr double left = -50;
    Value item = getITEMMASTER(no);
    makeItemThum(row, -90, 0, no);
    leftText(row, item["name"].text(""), left, 7, 12, white, 170);
    // One star for each grade, 13 apart: grade 3 puts them at -43, -30 and -17.
    for (int star = 0; star < item["grade"].whole(); star++)
        setImage(row, "image/ui/general/thum_star.png", left + 7 + 13 * star, -11, 0.45);
}

}  // namespace

void gachaDetailWindow(const Ref<Group>& holder, const Gacha& gacha) {
    auto popup = makePopupWindow(
        holder,
        {.y = screenHeight / 2 - 30, .width = width, .height = height, .close = PopupStyle::Close::cross});
    // The panel takes a hero, a weapon, an armour and a helmet, so a shorter list shows none.
    bool showsPickup = gacha.pickup.size() >= 4;
    // The rates start below the panel if it is shown. Without a panel they start at 0 when the
    // record named a pickup, else at 7.
    double ratesTop = showsPickup ? pickupHeight : gacha.hasPickup ? 0 : 7;
    // With no pickup and five rates the items start at 7 + 128 = 135, and the head is 165 high
    // with their heading.
    double itemsTop = ratesTop + ratesHeight(gacha);
    bool hasItems = !gacha.content.empty();
    auto list = RowList::make(popup, {.area = {0, 22 - height / 2, width - 18, height - 34},
                                      .rowHeight = rowHeight,
                                      .head = itemsTop + (hasItems ? headingHeight : 0)});
    fillList(list, gacha.content, addContent);
    if (showsPickup) addPickup(list->head(), gacha.pickup);
    addRates(list->head(), gacha, ratesTop);
    if (hasItems) addHeading(list->head(), gacha.title + "の排出一覧", itemsTop + 12);
    setWindowTitle(popup, gacha.title, 0, -height / 2);
}
