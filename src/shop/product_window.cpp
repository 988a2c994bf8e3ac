/*
 * Builds the window of one product around the popup's own centre, so all positions here are
 * offsets from it. The upper part shows picture, name and number owned, the middle a description
 * that scrolls if it is long, the lower part quantity, price and button. The button only calls
 * `onBuy`; closing the window afterwards is up to whoever owns the holder.
 */
#include "shop/product_window.h"

#include "server/loaders.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/words.h"
#include "shop/shop_shelf.h"
#include "text/rvt_text_data.h"
#include "ui/description.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/popup.h"
#include "ui/push.h"

namespace {

constexpr double width = 225, height = 270;

void addDescription(const Ref<Group>& popup, const Value& master) {
    // The body starts at the box's upper edge, 5 - 56 = -51, and the text is placed within it: 10
    // from the left and 180 wide in a box of 200, which leaves 10 on the right too.
    constexpr double middle = 5, boxWidth = 200, boxHeight = 112;
    auto box = setImage(popup, "image/ui/general/brown_370x130.png", 0, middle);
    box->setWidth(boxWidth + 8);
    box->setHeight(boxHeight + 8);
    auto masked = Group::make(popup), body = Group::make(masked, 0, middle - boxHeight / 2);
    auto text =
        newText(body, makeDescription(master), 0, 0, {.size = 12, .color = white, .width = boxWidth - 20});
    placeTop(text, 2);
    placeLeft(text, 10 - boxWidth / 2);
    // The text starts 2 below the edge of a box 112 high, so from a height of 110 it touches the
    // bottom and gets a scroll view; anything shorter stays still.
    if (text->shownHeight() < boxHeight - 2) return;
    ScrollView::set({.group = body,
                     .maskGroup = masked,
                     .controlRect = {0, middle - boxHeight / 2, boxWidth, boxHeight},
                     .scroll = ScrollView::normalBar()});
}

}  // namespace

void openProductWindow(const Ref<Group>& holder, const ShopPage& shop, const Product& product,
                       std::function<void()> onBuy) {
    auto popup = makePopupWindow(
        holder, {.y = 210, .width = width, .height = height, .close = PopupStyle::Close::cross});
    auto thumb = makeItemThum(popup, -78, -95, product.no, {.qty = product.qty});
    thumb->xScale = thumb->yScale = 1.2;
    auto plate = setImage(popup, "image/ui/general/brown_230x50.png", 28, -108);
    plate->setWidth(134);
    plate->setHeight(27);
    fitWords(newText(popup, product.name(), 28, -108, {.size = 13, .color = white}), 122);
    newText(popup, getTextData(150011) + "  " + number_format(ownedCount(product.no)), 28, -82,
            {.size = 12, .color = white});
    addDescription(popup, product.master);

    newText(popup, getTextData(310027, {numberText(product.qty)}), -60, 80, {.size = 12, .color = white});
    auto tag = setImage(popup, "image/ui/general/brown_220x60.png", 45, 80);
    tag->setWidth(110);
    tag->setHeight(28);
    // An amount of 0 is shown as the word for free, still beside the currency's icon.
    bool isFree = product.price.amount == 0;
    addPrice(popup, shop.icon(product.price.currency), isFree ? "無料" : number_format(product.price.amount),
             45, 80, 18, 14, 98);
    auto button = makeGeneralButton(popup, "image/ui/button/button_y_l.png", 0, 112, getTextData(10033),
                                    {.size = 15, .scaleX = 0.75, .scaleY = 0.55});
    Push(button, [onBuy = std::move(onBuy)](PressEvent&) { onBuy(); });
}
