/*
 * Lays the products of a ShopPage out in a masked, scrolling grid of two columns. For each cell
 * addShelf draws the plate, the picture, the name and the price, then either covers it as sold or
 * makes it tappable and lets it slide in. The place of a product in the list alone decides where
 * its cell stands, so skipped ones leave a hole. addPrice is also open to other screens.
 */
#include "shop/shop_shelf.h"

#include "engine/tween.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

constexpr double shelfTop = 117, shelfWidth = 290, shelfHeight = 268;
// Measured from the middle of the top edge of the shelf: the columns stand at x -65 and 60, the
// first row at y 47.
constexpr double columnStep = 125, rowStep = 105, firstX = -65, firstY = 47;
constexpr double tagX = 30, thingX = -29, thingY = 7;

// "本日 16:00", as the clock beside the player shows it.
std::string changeTime(double epochSeconds) {
    std::tm change = deviceDate(std::int64_t(epochSeconds));
    bool isToday = change.tm_mday == deviceDate(std::int64_t(game.TimeMaster)).tm_mday;
    std::string minutes = std::to_string(change.tm_min);
    // Minute 5 becomes "05", so that the time reads 16:05 and not 16:5.
    if (minutes.size() == 1) minutes.insert(0, "0");
    return (isToday ? "本日 " : "明日 ") + std::to_string(change.tm_hour) + ":" + minutes;
}

// Goods without a picture of their own get the thumb made from their number. Both kinds end up 55
// wide: a frame shown 110 wide is scaled by 0.5.
void addPicture(const Ref<Group>& cell, const Product& product) {
    if (product.thumImg.empty()) {
        auto thumb = makeItemThum(cell, thingX, thingY, product.no, {.qty = product.qty});
        thumb->xScale = thumb->yScale = 55 / thumb->frame->shownWidth();
    } else {
        scaleToWidth(setImage(cell, product.thumImg, thingX, thingY), 55);
    }
}

void markRefresh(const Ref<Group>& cell, const Ref<Image>& plate, double changesAt) {
    plate->fill = {185, 225, 165};
    plate->filter = Filter::exposure(0.1);
    Rectangle::make(cell, -56, 33, 112, 12, {40, 24, 10, 200}, 4);
    newText(cell, "更新時間 " + changeTime(changesAt), 0, 39, {.size = 10, .color = white});
}

// Must be drawn after the picture, name and price, since the dark sheet is meant to lie over them.
void markSold(const Ref<Group>& cell) {
    Rectangle::make(cell, -60, -47, 120, 94, {0, 0, 0, 200}, 6);
    newLabel(cell, "購入済み", 0, 0, 16);
}

// It can be tapped once it stands still.
void slideIn(const Ref<Group>& cell, const Ref<DisplayObject>& plate, int place) {
    press(plate).touchFlag = false;
    // All cells start together and come to rest one after another: the first after 200 ms, the
    // fourth after 650.
    tweenFrom(cell, {.time = 50 + 150.0 * place,
                     .ease = Ease::outBack,
                     .xScale = 0.85,
                     .yScale = 0.85,
                     .alpha = 0.4,
                     .onEnd = [plate] { press(plate).touchFlag = true; }});
}

}  // namespace

void addPrice(const Ref<Group>& parent, const std::string& icon, const std::string& amount, double x,
              double y, double iconHeight, double size, double most) {
    auto coin = setImage(parent, icon, 0, y);
    // The scale is set by width, so the wanted height is turned into one: an icon of 40 by 20 at
    // height 17 becomes 34 wide.
    scaleToWidth(coin, iconHeight * coin->width() / coin->height());
    auto text = newLabel(parent, amount, 0, y, size);
    // Room for the text is reckoned as if the icon were square. With the shelf's values, 47 - 17 -
    // 2 leaves 28.
    fitWords(text, most - iconHeight - 2);
    // Measured only after both were scaled, so that the pair is centred on x. An icon of 17 and a
    // text of 23 make 42: the icon begins at x - 21, the text ends at x + 21.
    double whole = coin->shownWidth() + 2 + text->shownWidth();
    placeLeft(coin, x - whole / 2);
    placeRight(text, x + whole / 2);
}

void addShelf(const Ref<Group>& page, const ShopPage& shop, bool slidesIn,
              std::function<void(const Product&)> onPick) {
    auto masked = Group::make(page), shelf = Group::make(masked, screenWidth / 2, shelfTop);
    int place = 0;
    for (const Product& product : shop.products) {
        // Counted before the check below, so an empty place still takes its cell. The third
        // product has cellNo 2: left column, second row, y 152.
        int cellNo = place++;
        if (product.no == 0 && !product.isRefresh) continue;
        auto cell = Group::make(shelf, firstX + columnStep * (cellNo % 2), firstY + rowStep * (cellNo / 2));
        auto plate = setImage(cell, "image/ui/shop/base.png", 0, 0, 0.5);
        if (product.isRefresh) markRefresh(cell, plate, shop.time_txt);
        addPicture(cell, product);
        auto name = newText(cell, product.name(), 0, -35, {.size = 13, .color = setting().fontColor});
        fitWords(name, 108);
        addPrice(cell, shop.icon(product.price.currency), number_format(product.price.amount), tagX, 5, 17,
                 12, 47);
        if (!product.isOnSale) {
            markSold(cell);
            continue;
        }
        // The product is copied into the handler, which can run long after this loop has ended.
        Push(plate, [onPick, product](PressEvent&) { onPick(product); });
        press(plate).face = cell;
        if (slidesIn) slideIn(cell, plate, cellNo + 1);
    }
    // The height reaches half a row below the middle of the last row, empty places included. Five
    // places give 47 + 105 * 2 + 52.5 = 309.5.
    ScrollView::set({.group = shelf,
                     .maskGroup = masked,
                     .controlRect = {screenWidth / 2, shelfTop, shelfWidth, shelfHeight},
                     .scroll = ScrollView::Bar{14, white, 6, Color{71, 71, 71}},
                     .height = firstY + rowStep * ((place - 1) / 2) + rowStep / 2});
}
