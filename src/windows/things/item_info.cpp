/*
 * Builds the window in three parts around the popup's centre: the thumbnail with its wearer on the
 * left, the head with name and marks, and a scrolling body with stats and description. The item's
 * master row decides the height and the marks, while the owned thing gives level, stars, quantity
 * and wearer. Both makeItemInfoWindow functions look up the row and go through makeWindow; the
 * longer one can add arrows and a sell button.
 */
#include "windows/things/item_info.h"

#include "server/equip_type.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "ui/general_button.h"
#include "ui/hero_thumb.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "windows/things/sell_window.h"

namespace {

constexpr double width = 0.9 * screenWidth;
// Measured from the centre of the popup, so the left edge is at -width / 2 and the first 76 are
// left to the thumbnail.
constexpr double left = -width / 2 + 76, bodyWidth = 200;  // of what stands beside the thumbnail
constexpr int lastEquipType = 999;

std::string descriptionOf(const Value& item) {
    std::string info = item["info"].text("");
    return info.empty() ? item["description"].text("") : info;
}

double heightFor(const Owned& thing, const Value& item) {
    // Equipment gets a fixed height, and a piece the larger one for its stats and wearer; a longer
    // body scrolls.
    if (item["type"].whole() <= lastEquipType) return thing.isPiece() ? 255 : 130;
    auto text = newText(Group::make(nullptr), descriptionOf(item), 0, 0, {.size = 12, .width = bodyWidth});
    // Other things are measured with a text that belongs to no screen. A text 20 high gives 95,
    // raised to 110; one 60 high gives 135.
    return std::max(110.0, text->box().height() + 75);
}

void addHead(const Ref<Group>& popup, const Owned& thing, const Value& item, double top) {
    Rectangle::make(popup, left - 4, top + 12, 185, 17, {28, 13, 6}, 6);
    leftText(popup, promotedName(item["name"].text(""), thing.piece.color), left + 2, top + 20.5, 14, white,
             172);
    double x = left + 9;
    for (const std::string& mark : marksOf(item)) {
        scaleToWidth(setImage(popup, mark + ".png", x, top + 41), 18);
        x += 20;
    }
    // The quantity follows the marks: after two of them x is left + 49, so it starts at left + 40,
    // and without marks at left. A quantity of 0 is not shown.
    if (thing.qty) leftText(popup, "所持数 ×" + std::to_string(thing.qty), x - 9, top + 41, 13, white);
    scaleToWidth(setImage(popup, "image/ui/line/line.png", left + 90, top + 53), 190);
}

double addStats(const Ref<Group>& body, const Equip& piece) {
    constexpr double pitch = 19;
    // y is the middle of a row. Three rows bring it from 9.5 to 66.5, and the answer is their full
    // height, 57; without rows it is 0.
    double y = pitch / 2;
    for (const StatusName& stat : getStatusName()) {
        // Base values, and bonuses of zero or less, take no row.
        if (stat.type == StatusName::Kind::base || piece.stat(stat.key) <= 0) continue;
        leftText(body, stat.key == "maxhp" ? "HPボーナス" : stat.name, -bodyWidth / 2, y, 13, white);
        rightText(body, numberText(piece.stat(stat.key)), bodyWidth / 2 - 6, y, 14, white);
        Rectangle::make(body, -bodyWidth / 2, y + pitch / 2 - 1, bodyWidth - 6, 0.5, {255, 255, 255, 70});
        y += pitch;
    }
    return y - pitch / 2;
}

void addBody(const Ref<Group>& popup, const Owned& thing, const Value& item, double top, double height) {
    constexpr double x = left + bodyWidth / 2;
    auto body = Group::make(popup, x, top + 57);
    // The description starts 4 below the stats, or at the top for a thing that is not a piece.
    double y = thing.isPiece() ? addStats(body, thing.piece) + 4 : 0;
    auto text =
        newText(body, descriptionOf(item), 0, 0, {.size = 12, .color = white, .width = bodyWidth - 8});
    placeLeft(text, -bodyWidth / 2);
    placeTop(text, y);
    // The visible part is shorter than the window by 66: 57 for the head and 9 at the bottom. A
    // window of 255 leaves 189.
    ScrollView::set({.group = body,
                     .maskGroup = Group::make(popup),
                     .controlRect = {x, top + 57, bodyWidth + 4, height - 66},
                     .scroll = ScrollView::Bar{4, white, 2, Color{71, 71, 71}}});
}

void addThumb(const Ref<Group>& popup, const Owned& thing, const Value& item, double top) {
    double x = -width / 2 + 39;
    auto thumb =
        makeItemThum(popup, x, top + 42, thing.no,
                     {.type = 0, .attackType = "none", .lv = thing.piece.lv, .evo = thing.piece.star});
    thumb->xScale = thumb->yScale = 1.1;
    newText(popup, checkEquipTypeName(item["type"].whole(), EquipWord::name), x, top + 77,
            {.size = 10, .color = white});
    // The wearer, the "E" and the name below it are drawn just for a piece that a hero wears; a
    // `heroNo` of 0 means nobody.
    if (!thing.piece.heroNo) return;
    auto wearer = makeHeroThum(popup, x, top + 112, thing.piece.heroNo, HeroThumbStyle::none());
    wearer->xScale = wearer->yScale = 0.82;
    leftLabel(popup, "E", x - 24, top + 95, 13, {150, 235, 90});
    auto name = newText(popup, getHEROMASTER(thing.piece.heroNo)["name"].text(""), x, top + 141,
                        {.size = 10, .color = white});
    fitWords(name, 60);
}

bool isSellable(const Owned& thing, const Value& item) {
    constexpr int soldItems = 2501;
    // A price alone is not enough: the thing must also be a piece or have exactly the type 2501.
    return item["price"].num(0) > 0 && (thing.isPiece() || item["type"].whole() == soldItems);
}

void addArrows(const Ref<Popup>& popup, const std::function<void(int)>& onMove) {
    popup->closeBt->y -= 5;
    for (int side : {1, -1}) {
        auto arrow = makeGeneralButton(popup, "image/ui/button/button_y_l.png", side * width / 2, 0, "▲");
        arrow->xScale = arrow->yScale = 0.8;
        // One picture serves both sides: turned by 90 degrees it points right and steps by 1, by
        // -90 it points left and steps by -1.
        arrow->rotation = 90 * side;
        Push(arrow, [onMove, side](PressEvent&) { onMove(side); });
    }
}

Ref<Popup> makeWindow(const Ref<Group>& holder, const Owned& thing, const Value& item, bool animate) {
    // The popup's origin is its centre, so a height of 130 puts the top at -65. All three parts
    // count down from there.
    double height = heightFor(thing, item), top = -height / 2;
    auto popup = makePopupWindow(holder, {.y = screenHeight / 2 - 30,
                                          .width = width,
                                          .height = height,
                                          .close = PopupStyle::Close::cross,
                                          .animate = animate});
    addThumb(popup, thing, item, top);
    addHead(popup, thing, item, top);
    addBody(popup, thing, item, top, height);
    return popup;
}

}  // namespace

std::vector<std::string> marksOf(const Value& item) {
    std::vector<std::string> marks;
    // The order here is the order on the screen. A type outside 1 to 999 gives no mark of kind, so
    // an item can end up with no marks at all.
    if (int type = item["type"].whole(); type > 0 && type <= lastEquipType)
        marks.push_back("image/ui/hero/ico/s_" + std::to_string(type));
    if (int attribute = item["attribute"].whole(); attribute > 0)
        marks.push_back("image/ui/general/attribute/" + std::to_string(attribute));
    if (item["attackType"].text("") == "m") marks.push_back("image/ui/general/magic");
    return marks;
}

void makeItemInfoWindow(const Ref<Group>& holder, const Owned& thing) {
    Value item = getITEMMASTER(thing.no);
    if (item.has("type")) makeWindow(holder, thing, item, true);
}

void makeItemInfoWindow(MainScreen& screen, const Ref<Group>& holder, const Owned& thing,
                        ItemInfoStyle style) {
    Value item = getITEMMASTER(thing.no);
    if (!item.has("type")) return;
    auto popup = makeWindow(holder, thing, item, style.animate);
    if (style.onMove) addArrows(popup, style.onMove);
    // The button needs a receiver for the sale, a thing that can be sold and a finished tutorial,
    // which is asked about last.
    if (!style.onSold || !isSellable(thing, item) || !tutorialEndCheck()) return;
    auto button = makeGeneralButton(popup, "image/ui/button/button_r.png", width / 2 - 40,
                                    popup->getHeight() / 2 + 20, "売却", {.size = 13});
    // The press comes after this function has returned, so the thing and the call back are copied.
    // The screen is held by reference and must outlive the window.
    Push(button, [&screen, popup, thing, onSold = style.onSold](PressEvent&) {
        makeSellWindow(screen, {thing}, [popup, onSold] {
            // The window closes before the caller hears of the sale, as it still shows the thing
            // as it was.
            popup->closeWindowFunc();
            onSold();
        });
    });
}
