/*
 * Draws one door per tab in a strip that moves sideways behind a mask. The strip starts out
 * shifted so that the present shop is in view, and gets dragging and arrows only if it is too long
 * for the screen. Taps on open doors go to onPick, those on closed ones end in a notice.
 */
#include "shop/shop_tabs.h"

#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/general_button.h"
#include "ui/lateral_scroller.h"
#include "ui/notice.h"
#include "ui/push.h"

namespace {

constexpr double middleY = 58, firstX = 60, step = 75;

Ref<DisplayObject> addTab(const Ref<Group>& strip, const ShopTab& tab, double x, bool isPresent) {
    // This shop has a picture with its words painted in, so it gets no label and is tinted where
    // the others change their button image.
    if (tab.php == "peddlershop") {
        auto picture = setImage(strip, "image/ui/shop/bt_rare.png", x, 0, 0.5);
        if (isPresent) flashing(picture);
        if (!tab.isOpen) changeEffect(picture);
        if (tab.isOpen && !isPresent) picture->fill = {185, 165, 165};  // its words stay legible
        return picture;
    }
    auto button = makeGeneralButton(strip, "image/ui/button/button_y_l.png", x, 0, tab.label, {.size = 10});
    isPresent ? flashing(button->img) : button->changeEffect(tab.isOpen ? "brown" : "");
    return button;
}

void addArrow(const Ref<Group>& page, const Ref<Group>& strip, double x, double slideTo, bool isLeft) {
    auto arrow = setImage(page, "image/ui/general/arrow.png", x, middleY, 0.28);
    if (isLeft) arrow->xScale = -arrow->xScale;
    Push(arrow, [=](PressEvent&) { tweenTo(strip, {.time = 500, .ease = Ease::outExpo, .x = slideTo}); });
}

}  // namespace

void addShopTabs(const Ref<Group>& page, const std::vector<ShopTab>& tabs, const std::string& present,
                 std::function<void(const ShopTab&)> onPick) {
    auto area = Rectangle::make(page, 10, middleY - 20, 300, 40, {0, 0, 0, 1});
    auto window = Group::make(page, 0, middleY);  // between the arrows
    window->setMask("image/mask/mask_100.png", 2.76, 0.4);
    window->mask->x = screenWidth / 2;
    auto strip = Group::make(window);
    double x = firstX, width = step * double(tabs.size()), presentX = firstX;
    // The furthest that the strip may move left, 0 if everything fits. On a screen 320 wide, six
    // tabs give 320 - 60 - 450 = -190.
    double leftLimit = std::min(0.0, screenWidth - firstX - width);
    for (const ShopTab& tab : tabs) {
        bool isPresent = tab.key == present;
        if (isPresent) presentX = x;
        // Tab and onPick are copied, so the handler doesn't depend on the caller's list.
        Push(addTab(strip, tab, x, isPresent),
             [=](PressEvent&) { tab.isOpen ? onPick(tab) : makeNotice("今は行けません"); });
        x += step;
    }
    // Brings the present tab to the first place as far as the limits allow. With a limit of -190
    // the third tab shifts the strip by -150, but the sixth by -190 and not -375.
    strip->x = std::clamp(firstX - presentX, leftLimit, 0.0);
    if (leftLimit == 0) return;  // all are in sight
    setScrollLateral(area, strip, leftLimit);
    addArrow(page, strip, 12, 0, true);
    addArrow(page, strip, screenWidth - 12, leftLimit, false);
}
