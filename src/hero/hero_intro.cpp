/*
 * Shows a hero's large picture on a veil and, a moment later, fades in a clear popup with his
 * story as scrolling text. Both hang in one group, so closing the popup removes the picture and
 * the veil too.
 */
#include "hero/hero_intro.h"

#include "engine/tween.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/shields.h"
#include "ui/label.h"
#include "ui/popup.h"
#include "ui/title.h"

void showIntroduction(const Ref<Group>& layer, const Value& master) {
    constexpr double height = 236;  // nine lines, and his face stays free
    auto all = Group::make(layer);
    auto picture = Group::make(all);
    addVeil(picture, 150);
    std::string file = "image/document/chara_b/" + master["no"].text("") + "@emi.png";
    // Without a picture the veil and the story still appear.
    if (pictureExists(file)) setImage(picture, file, screenWidth / 2, screenHeight / 2, 0.5);
    tweenFrom(picture, {.time = 400, .alpha = 0});

    auto holder = Group::make(all);
    auto popup = makePopupWindow(holder, {.y = screenHeight / 2 + 110,
                                          .height = height,
                                          .close = PopupStyle::Close::cross,
                                          .onClose = [all] { all->remove(); },
                                          .animate = false,
                                          .baseColor = {0, 0, 0, 120}});
    popup->bg->fill.a = 0;
    setWindowTitle(popup, "キャラクター紹介", 0, -height / 2);
    // With a height of 236 the text starts at -88, below the title, and scrolls in an area 186
    // high.
    constexpr double top = 30 - height / 2;
    auto text = Group::make(popup, 0, top);
    // He stands behind the words, so they need an edge.
    placeTop(newText(text, master["intro"].text(""), 0, 0,
                     {.size = 14, .color = white, .outline = Outline::Kind::dark, .width = 260}),
             0);
    ScrollView::set(
        {.group = text, .maskGroup = Group::make(popup), .controlRect = {0, top, 280, height - 50}});
    // The popup's own animation is off, so this fade alone brings it in: the picture is there at
    // 400, the words start at 900 and are full at 1400.
    holder->alpha = 0;
    tweenTo(holder, {.time = 500, .delay = 900, .alpha = 1});
}
