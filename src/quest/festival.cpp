/*
 * Reads a special quest's record and the server's reply into a Festival, then draws it at the head
 * of a page. A caller tries the banner first; when that returns false it sets its own heading and
 * adds the limit line instead. The details row comes after that and can open a window that shows
 * banner, points and words again from the same stored strings. The drawing methods are const and
 * keep no reference to what they draw. The countdown stands apart and needs only a page and the
 * seconds left.
 */
#include "quest/festival.h"

#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/words.h"
#include "ui/countdown.h"
#include "ui/general_button.h"
#include "ui/label.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"
#include "windows/quest_detail.h"

// Only the name comes from the quest's own record; the rest is read from the reply. Missing text
// becomes an empty string, which the drawing methods take as nothing to draw.
Festival Festival::of(const Value& quest, const Value& reply) {
    Festival festival = {.name = quest["name"].text(""),
                         .banner = reply["evImg"].text(""),
                         .limit = reply["evLimit"].text(""),
                         .words = reply["evInfo"].text(""),
                         .points = {}};
    // Points need both a name and an amount. Later tests look at whether the optional is filled,
    // not at the number in it.
    if (reply.has("evPointName") && reply.has("evPoint"))
        festival.points = {.name = reply["evPointName"].text(""),
                           .icon = pointsIcon(reply["evNo"].whole()),
                           .owned = reply["evPoint"].num(0)};
    return festival;
}

bool Festival::addBanner(const Ref<Group>& page) const {
    if (banner.empty()) return false;
    // The picture has to be made before nonImg can judge it, so a failed one is taken off the page
    // again.
    auto picture = setImage(page, banner, 190, 64, 0.5);
    bool isThere = !nonImg(picture);
    if (!isThere) picture->remove();
    return isThere;
}

void Festival::addLimit(const Ref<Group>& page) const {
    if (!limit.empty()) fitWords(newLabel(page, limit, screenWidth / 2, 74, 9.5), screenWidth - 15);
}

void Festival::addDetails(const Ref<Group>& page, std::function<void()> openShop) const {
    constexpr double y = 104;
    if (points) {
        auto icon = setImage(page, points->icon, 20, y);
        icon->visible = !nonImg(icon);
        scaleToWidth(icon, 22);
        auto owned = newLabel(page, points->name + " " + numberText(points->owned) + "P", 0, y, 12);
        // Fitted first and placed second, because fitting changes the width. From 34 the text
        // reaches 164 at most, short of the shop button at 205.
        fitWords(owned, 130);
        placeLeft(owned, 34);
        auto shop = makeGeneralButton(page, "image/ui/button/button_b.png", 205, y, "商店へ");
        Push(shop, [openShop = std::move(openShop)](PressEvent&) { openShop(); });
    }
    if (words.empty()) return;
    auto button = makeGeneralButton(page, "image/ui/button/button_y.png", 280, y, "詳細");
    // The handler gets a copy of the whole Festival, since it runs long after the one it was drawn
    // from may be gone.
    Push(button, [festival = *this](PressEvent&) { festival.explain(); });
}

// The window is as high as what it tells, up to a length from which the words scroll.
void Festival::explain() const {
    constexpr double width = 290, most = 340, head = 30, foot = 20, edge = width / 2 - 16;
    auto holder = Group::make(gameMaster().front_ui);
    auto sheet = Group::make(holder);
    double y = 0;
    auto picture = banner.empty() ? nullptr : setImage(sheet, banner, 0, 0, 0.5);
    // The next test relies on del leaving the reference empty, so a banner without a picture takes
    // up no height.
    if (picture && nonImg(picture)) del(picture);
    if (picture) {
        placeTop(picture, y);
        y += picture->shownHeight() + 8;
    }
    if (points) {
        Rectangle::make(sheet, -edge - 4, y, 2 * edge + 8, 22, tone::sunk, 4);
        leftText(sheet, "所持" + points->name, -edge + 2, y + 11, 12, tone::heading);
        rightText(sheet, number_format(points->owned) + "P", edge - 2, y + 11, 13, tone::power);
        y += 32;
    }
    auto body = Group::make(sheet), column = Group::make(body, 0, y);
    auto text = newText(column, words, 0, 0, {.size = 12, .color = white, .width = width - 20});
    placeLeft(text, -edge + 2);
    placeTop(text, 0);

    // With points but no banner y is 32. A text 100 high gives 30 + 32 + 100 + 20 = 182; one 300
    // high would give 382 and is held to 340, and the rest scrolls.
    double height = std::min(most, head + y + text->shownHeight() + foot);
    auto popup =
        makePopupWindow(holder, {.width = width, .height = height, .close = PopupStyle::Close::cross});
    // The contents were laid out from 0 before the window existed, because its height depends on
    // them. The window's origin is its middle, so at height 340 the sheet moves to 30 - 170 =
    // -140.
    sheet->y = head - height / 2;
    popup->insert(sheet);
    ScrollView::set(
        {.group = column, .maskGroup = body, .controlRect = {0, y, width - 10, height - head - y - 12}});
    setWindowTitle(popup, name, 0, -height / 2);
}

void addFestivalCountdown(const Ref<Group>& page, double seconds) {
    auto box = Group::make(page, 267, 44.5);
    auto frame = Rectangle::make(box, -50, -7, 100, 14, {0, 0, 0, 220});
    frame->stroke = white;
    frame->strokeWidth = 1;
    auto text = newText(box, "", 0, 0, {.size = 9, .color = white});
    countDown(box, seconds, [text](double left) {
        // The text is fitted anew after each change, since its width changes with the words.
        text->setText(left < 0 ? "終了しました" : "終了まで " + makeCountDown(left));
        fitWords(text, 94);
    });
    tweenFrom(box, {.time = 600, .ease = Ease::outBack, .y = 20});
}
