/*
 * Draws one gacha into a layer that it empties first, working from its own copy of the data. The
 * base picture comes first, because its lower edge is what the price buttons, their marks and
 * their figures are placed by. Taps and the end of the countdown go out through the three actions,
 * so the page itself neither asks the server nor opens windows. To show another gacha, a new page
 * is built on the same layer.
 */
#include "shop/gacha/gacha_page.h"

#include "engine/random.h"
#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "shop/legal_button.h"
#include "ui/countdown.h"
#include "ui/general_button.h"
#include "ui/picture_strip.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double middle = screenWidth / 2;
constexpr double roomForWords = 112;  // each side of the middle, up to the question mark
constexpr double posterMargin = 51;   // of the base's height, for the lines above and below

// Now and then, as long as the icon exists.
void glitter(const Ref<Image>& icon) {
    // Sets itself up anew after each flash, with a wait of 5.5 to 23 seconds, so several icons
    // don't flash in step.
    after(3000 + showRandom().between(2500, 20000), icon, [icon] {
        flash(icon, 300, 1, 1.5);
        glitter(icon);
    });
}

}  // namespace

// The handlers of the buttons hold `this`, so the page has to stay at its address as long as the
// layer shows them.
GachaPage::GachaPage(const Ref<Group>& layer, const Gacha& gacha, bool isGuided, Actions actions)
    : layer_(layer), gacha_(gacha), isGuided_(isGuided), actions_(std::move(actions)) {
    layer_->clear();
    // Sets bottom_, which addPrice reads; it has to come before the prices.
    addBase();
    double count = double(gacha_.price.size());
    // A single price stands in the middle, two stand 70 to the left and right of it. A third would
    // come at 210 to the right.
    for (std::size_t i = 0; i < gacha_.price.size(); i++)
        addPrice(gacha_.price[i], count == 1 ? middle : middle - 70 + 140 * double(i));
    if (gacha_.freeTime > 0) addCountdown();
    if (gacha_.gachatype == Gacha::Currency::gem)
        addLegalButton(layer_, screenWidth - 42, screenHeight - setting().FOOTER_HEIGHT - 13);
}

void GachaPage::addBase() {
    auto base = setImage(layer_, "image/ui/gacha/main_base.png", middle, 0, 0.5);
    double top = setting().HEADER_HEIGHT + 40;
    placeTop(base, top);
    // Taken from the picture as shown, so the buttons follow if the picture's size changes.
    bottom_ = top + base->shownHeight();
    if (!gacha_.img.empty())
        addPosters(base->y - 1, base->shownWidth() - 16, base->shownHeight() - posterMargin);
    if (!gacha_.limit.empty())
        fitWidth(newLabel(layer_, withPresentWords(gacha_.limit), middle, top + 14, 16), 2 * roomForWords);
    auto help = setImage(layer_, "image/ui/button/help_bt.png", 0, top + 15, 0.5);
    placeRight(help, middle + base->shownWidth() / 2 - 8);
    Push(help, [this](PressEvent&) { actions_.showDetail(); });
}

void GachaPage::addPosters(double y, double width, double height) {
    auto strip = PictureStrip::make(layer_, width, height, 5000);
    strip->x = middle;
    strip->y = y;
    for (const std::string& file : gacha_.img) {
        auto poster = setImage(strip, file);
        // Scaled by height alone, which keeps the proportions; a wide poster may come out wider
        // than the strip.
        poster->xScale = poster->yScale = height / poster->height();
        strip->add(poster);
    }
    strip->addArrows(width / 2, 0.6, 5);
    strip->start();
}

void GachaPage::addPrice(const Gacha::Price& price, double x) {
    std::string art = price.count == 1 ? "gachaA" : "gachaB";
    auto button = makeGeneralButton(layer_, "image/ui/button/" + art + ".png", x, 0,
                                    std::to_string(price.count) + "回まわす", {.size = 18});
    placeTop(button, bottom_ + 8);
    // The price is copied into the handler, since the reference is only good during the call.
    Push(button, [this, price](PressEvent&) { actions_.draw(price); });
    if (isGuided_) flashing(button->img);
    // Prices come sorted by number of draws, so this is the button with the fewest.
    if (!firstButton_) firstButton_ = button;
    // The free mark and the caption would share the place above the button, so a free draw hides
    // the caption.
    if (gacha_.isFree(price))
        addFreeMark(x, bottom_ + 8);
    else if (!price.text.empty())
        addCaption(price.text, x, bottom_ - 16);
    addFigure(price, x, bottom_ + 8 + button->img->shownHeight() + 12);
}

void GachaPage::addFreeMark(double x, double top) {
    // With several free draws a day a plate tells the daily number and how many are left; with one
    // a day the badge is enough.
    if (gacha_.freeMax > 1) {
        auto plate = Rectangle::make(layer_, x - 52, top - 36, 104, 34, {255, 250, 232}, 6);
        plate->stroke = {73, 24, 0};
        plate->strokeWidth = 1.5;
        TextStyle red = {.size = 14, .color = Color{230, 20, 20}, .outline = Outline::Kind::white};
        newText(layer_, "1日" + std::to_string(gacha_.freeMax) + "回無料！", x, top - 27, red);
        newText(layer_, "あと" + std::to_string(gacha_.freeCnt) + "回", x, top - 11, red);
        return;
    }
    auto badge = setImage(layer_, "image/ui/gacha/free.png", x, top - 12, 0.5);
    repeatMotionB(badge, 1200, {.y = badge->y - 3, .alpha = 0.6});
}

void GachaPage::addCaption(const std::string& words, double x, double y) {
    auto plate = Group::make(layer_, x, y);
    auto text = newText(plate, withPresentWords(words), 0, 0,
                        {.size = 13.5, .color = Color{255, 240, 60}, .outline = Color{200, 20, 20}});
    // Before the plate is measured, so that the plate fits the text as it is shown, with 4 to
    // spare on each side.
    fitWidth(text, 135);
    double width = text->shownWidth() + 8;
    // Made after the text, whose width it needs, and therefore sent to the back, or it would cover
    // the words.
    Rectangle::make(plate, -width / 2, -9, width, 18, {150, 215, 255, 110}, 5)->toBack();
    tweenFrom(plate, {.time = 700, .ease = Ease::outElastic, .xScale = 0.01, .yScale = 0.01});
}

void GachaPage::addFigure(const Gacha::Price& price, double x, double y) {
    // A free draw shows 0, in green like any price of 0, although the price itself keeps its
    // amount.
    double qty = gacha_.isFree(price) ? 0 : price.qty;
    std::string coin = gacha_.gachatype == Gacha::Currency::gem ? "gem" : "gold";
    auto icon = setImage(layer_, "image/ui/general/icon_" + (price.isTicket ? "raid" : coin) + ".png", 0, y);
    scaleToWidth(icon, 28);
    auto figure = newLabel(layer_, number_format(qty), 0, y, 16);
    if (qty <= 0) figure->fill = {120, 255, 110};
    // Centres icon and figure as one. With an icon 28 wide and a figure 40 wide the whole is 72:
    // the icon starts at x - 36, the figure at x - 4.
    double left = x - (icon->shownWidth() + 4 + figure->width()) / 2;
    placeLeft(icon, left);
    placeLeft(figure, left + icon->shownWidth() + 4);
    glitter(icon);
}

void GachaPage::addCountdown() {
    auto frame =
        makeInfoWaku(layer_, middle, screenHeight - setting().FOOTER_HEIGHT - 13, 150, {.stems = false});
    auto text = newText(frame, "", 0, 0, {.size = 10, .color = white});
    tweenFrom(frame, {.time = 400, .delay = 200, .ease = Ease::outBack, .xScale = 0.01, .yScale = 0.01});
    // `reload` is copied, so the callback doesn't reach into the page. It is called once the time
    // left falls below 0; at 0 the text still shows.
    countDown(text, gacha_.freeTime, [text, reload = actions_.reload](double left) {
        left < 0 ? reload() : text->setText("無料ガチャまで" + makeCountDown(left));
    });
}
