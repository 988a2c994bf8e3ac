/*
 * Asks the server what it would pay for the surplus goods and shows that in a popup; on a yes it
 * asks again, this time for the sale, and shows the result. Both rounds go through the same two
 * methods, and a Step tells them apart in the request and in the drawing. The list in the reply
 * feeds the cells of the popup and, after a sale, the change of the local items. Once a list has
 * come, a flag keeps offer() quiet until begin() clears it.
 */
#include "shop/surplus_sale.h"

#include "server/local_store.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "shop/shop_shelf.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/main_screen.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

constexpr Color blue = {130, 205, 255}, green = {150, 235, 110};
constexpr int columns = 4;
constexpr double columnStep = 65, rowStep = 75, cellScale = 0.85;
constexpr const char* goldIcon = "image/ui/general/icon_gold.png";

struct Sold {
    int no;
    double qty, afterQty;
    Value master;

    // Half the price for each piece that goes: at a price of 100, 5 pieces before and 2 after
    // bring 100 * 3 * 0.5 = 150. A missing price counts as 0.
    double amount() const { return master["price"].num(0) * (qty - afterQty) * 0.5; }
};

std::vector<Sold> soldOf(const Value& reply) {
    std::vector<Sold> all;
    for (const Value& row : reply["list"].items()) {
        int no = row["no"].whole();
        all.push_back({no, row["qty"].num(0), row["afterQty"].num(0), getITEMMASTER(no)});
    }
    std::ranges::stable_sort(all, {}, &Sold::no);
    return all;
}

void addAmount(const Ref<Popup>& popup, const std::string& label, const std::string& amount, double y,
               Color color) {
    placeLeft(newText(popup, label, 0, y, {.size = 13, .color = white}), popup->pos.left + 40);
    auto number = newText(popup, amount, 0, y, {.size = 14, .color = color});
    placeRight(number, popup->pos.right - 40);
    auto icon = setImage(popup, goldIcon, 0, y);
    scaleToWidth(icon, 17);
    // The icon is placed last because it depends on the number's width: a number 50 wide begins 90
    // from the popup's right edge, and the icon ends 4 before it, at 94.
    placeRight(icon, popup->pos.right - 44 - number->shownWidth());
}

void addCell(const Ref<Group>& list, const Sold& sold, double x, double y) {
    auto cell = Group::make(list, x, y);
    cell->xScale = cell->yScale = cellScale;
    makeItemThum(cell, 0, -12, sold.no, {.qty = sold.qty});
    fitWords(newText(cell, sold.master["name"].text(""), 0, 21, {.size = 12, .color = white}), 70);
    addPrice(cell, goldIcon, number_format(sold.amount()), 0, 35, 13, 11, 70);
}

void addCells(const Ref<Popup>& popup, const std::vector<Sold>& all, double top) {
    auto masked = Group::make(popup), list = Group::make(masked, 0, top);
    int wide = std::min(int(all.size()), columns), place = 0;
    for (const Sold& sold : all) {
        // The columns are centred on what the first row holds: two goods stand at -32.5 and 32.5,
        // four at -97.5, -32.5, 32.5 and 97.5. A later row that isn't full begins at the left.
        double x = columnStep * (place % columns - (wide - 1) / 2.0);
        addCell(list, sold, x, rowStep * (place / columns + 0.5));
        place++;
    }
    // `place` is now the number of goods: 4 make one row, 5 make (5 - 1) / 4 + 1 = 2 rows, which
    // is a height of 150.
    ScrollView::set({.group = list,
                     .maskGroup = masked,
                     .controlRect = {0, top, popup->getWidth() - 14, popup->pos.bottom - 28 - top},
                     .height = rowStep * ((place - 1) / columns + 1)});
}

}  // namespace

void SurplusSale::offer() {
    if (!autoSellDone_) requestAutoSell(Step::preview);
}

void SurplusSale::requestAutoSell(Step check) {
    bool isSale = check == Step::sell;
    auto refuse = [](const Value& reply) {
        if (reply["info"].text("") != "nosell") makeNotice("ネットワークエラー\nエラーコード：S102");
    };
    screen_.ask("store.php", command("autosell", {{"check", int(check)}}),
                [=, this](const Value& reply) {
                    if (!reply.has("list")) return refuse(reply);
                    // The preview's reply sets this already, so a no holds until begin(). A
                    // refusal leaves it as it was, and offer() may ask again.
                    autoSellDone_ = true;
                    show(reply, check);
                },
                {.keep =
                     [isSale](const Value& reply) {
                         if (!isSale) return;
                         // The amount added is negative: 5 before and 2 after adds -3.
                         for (const Sold& sold : soldOf(reply))
                             addItem(sold.no, int(sold.afterQty - sold.qty));
                     },
                 .onRefusal = refuse,
                 .isDeed = isSale});
}

void SurplusSale::show(const Value& reply, Step check) {
    bool isPreview = check == Step::preview;
    std::string goods = reply["sellItemName"].text("インゴット");
    auto all = soldOf(reply);
    // The reply's money is a balance, so the gain is its distance from game.MONEY: 12500 against
    // 10000 shows +2500. This needs game.MONEY to hold the balance from before the sale. Without
    // money in the reply the gain is 0.
    double brought = reply["money"].num(game.MONEY) - game.MONEY;
    double height = all.size() > columns ? 320 : 240;

    del(window_);
    window_ = Group::make(screen_.gm.window_ui);  // where the gem shop may be open
    auto popup = makePopupWindow(window_, {.height = height,
                                           .close = PopupStyle::Close::cross,
                                           .onClose = [window = window_] { window->remove(); },
                                           .keepsNotice = isPreview});
    setWindowTitle(popup, isPreview ? goods + "の売却" : "売却結果", 0, -height / 2);
    // `y` moves down as the lines are added. At a height of 240 it starts at -90, the amount
    // stands at -66, and the cells begin at -33 in a preview or at -11 in a result, which has one
    // line more.
    double y = 30 - height / 2;
    newText(popup, goods + (isPreview ? "を全て売却しますか？" : "を全て売却しました"), 0, y,
            {.size = 14, .color = white});
    addAmount(popup, "売却額", "+" + number_format(brought), y += 24, isPreview ? blue : green);
    if (!isPreview)
        addAmount(popup, "所持" + getWord("money"), number_format(reply["money"].num(0)), y += 22, white);
    scaleToWidth(setImage(popup, "image/ui/line/line.png", 0, y += 14), 240);
    newText(popup, (isPreview ? "売却する" : "売却した") + goods + "の詳細", 0, y += 11,
            {.size = 11, .color = white});
    addCells(popup, all, y + 8);

    auto addButton = [&](const std::string& image, double x, std::function<void()> action) {
        auto button = setImage(popup, "image/ui/button/" + image + ".png", x, height / 2, 0.5);
        Push(button, [action = std::move(action)](PressEvent&) { action(); });
        return button;
    };
    auto close = [popup] { popup->closeWindowFunc(); };
    if (isPreview) {
        addButton("button_yes", 65, [this] { requestAutoSell(Step::sell); });
        addButton("button_no", -65, close);
        return;
    }
    auto ok = addButton("button_y", 0, close);
    newLabel(popup, "OK", ok->x, ok->y, 13);
    screen_.gm.sound->play("sound/sell.wav");
    setTopValue();
}
