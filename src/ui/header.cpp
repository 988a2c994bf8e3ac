/*
 * Draws the strip at the top of the screen with two counters and a stamina gauge, and lays tap
 * areas over them that open the charge windows. The constructor shows the values of the game state
 * at once; later values come through draw, which starts a counting run for each number that
 * changed. Each number remembers its last target, and a new run cancels the one before it.
 */
#include "ui/header.h"

#include "engine/tween.h"
#include "shell/fade.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/counting.h"
#include "ui/label.h"

namespace {

constexpr double valueSize = 12, plusSize = 13;
// The art fills the upper two thirds; the countdown stands on the strip beneath.
constexpr double artY = -6, iconY = -3, staminaY = -9, gaugeY = 1, countdownY = 11;

Ref<Image> addIcon(const Ref<Group>& group, const std::string& name, double x, double width) {
    auto icon = setImage(group, "image/globalnavi/header/" + name + ".png", x, iconY);
    scaleToWidth(icon, width);
    return icon;
}

void addPlus(const Ref<Group>& group, double x, double y) {
    newText(group, "＋", x, y, {.size = plusSize, .color = white});
}

}  // namespace

Header::Header(const Ref<Group>& parent, View& view) {
    double artHeight = 25, height = artHeight + 12;
    // addChargeArea reads this height from the settings, so it must be set before the areas are
    // made. 25 of art and 12 of strip give 37.
    setting().HEADER_HEIGHT = height;
    group_ = Group::make(parent, screenWidth / 2, height / 2);
    touchOff(Rectangle::make(group_, -screenWidth / 2, -height / 2, screenWidth, height, {29, 4, 0}));
    setImage(group_, "image/globalnavi/header/ledge.png", 0, (height - 12) / 2, 0.5);
    setImage(group_, "image/globalnavi/header/bg.png", 0, artY, 0.5);
    money_ = addCounter("icoMoney", -142, -55, 70, game.MONEY);
    gem_ = addCounter("icoGem", -34, 21, 37, game.GEM);
    addPlus(group_, 30, artY);
    addStamina();
    addPlus(group_, screenWidth / 2 - 19.5, staminaY);  // clear of the gauge
    // All that is shown, from the icon to the plus.
    addChargeArea(-50, 40, [&view] { callIf(services.makeGemChargeView, view, nullptr); });
    addChargeArea(40, screenWidth / 2, [&view] { callIf(services.makeStaminaChargeView, view); });
}

Header::Counter Header::addCounter(const std::string& icon, double iconX, double rightEdge, double maxWidth,
                                   double value) {
    addIcon(group_, icon, iconX, 30);
    Counter counter = {newText(group_, "", 0, artY, {.size = valueSize, .color = white}), rightEdge, maxWidth,
                       value};
    counter.write(value);
    return counter;
}

// Size and xScale go back to full before fitting, or a long number would leave the next short one
// squeezed. The right edge is set last, as it depends on the fitted width.
void Header::Counter::write(double number) {
    text->setText(number_format(std::floor(number)));
    text->setSize(valueSize);
    text->xScale = 1;
    fitWords(text, maxWidth);
    placeRight(text, rightEdge);
}

// `value` takes the target at once, not the number on screen. A call during a run therefore jumps
// to the old target and counts on from there. A change of 300 takes 35 steps, 20000 takes 30 and
// 60000 takes 25.
void Header::Counter::count(double to) {
    cancel(running);
    double from = std::exchange(value, to);
    write(from);
    if (from == to) return;
    double change = std::abs(to - from);
    int steps = change > 50000 ? 25 : change < 1000 ? 35 : 30;
    running = countTo(text, from, to, steps, steps, [this](double number) { write(number); });
}

void Header::addStamina() {
    frame_ = setImage(group_, "image/globalnavi/header/staminagage1.png", 105, gaugeY, 0.5);
    bar_ = setImage(group_, "image/globalnavi/header/staminagage2.png", 105, gaugeY);
    bar_->yScale = 0.5;
    stamina_ = newText(group_, "", 105, staminaY, {.size = valueSize, .color = white});
    oldStamina_ = game.STAMINA;
    writeStamina(game.STAMINA, game.STAMINA_MAX);
    bar_->setWidth(staminaWidth(game.STAMINA, game.STAMINA_MAX));
    // The bar was made around the frame's centre, so it is moved to the frame's left end once its
    // width is known.
    placeLeft(bar_, frame_->x - frame_->shownWidth() / 2);
    addIcon(group_, "icoHeart", 58, 35);  // over the gauge's end
}

// 30 of 120 fills a quarter of the frame and 150 of 120 just the whole. A maximum of 0 gives an
// empty bar instead of a division by zero.
double Header::staminaWidth(double value, double maximum) const {
    return maximum > 0 ? std::clamp(value / maximum, 0.0, 1.0) * frame_->shownWidth() : 0;
}

// The area covers the upper 30 points of the header's 37. The handler returns true even when it
// ignores the tap during a fade.
void Header::addChargeArea(double left, double right, std::function<void()> open) {
    auto area = Rectangle::make(group_, left, -setting().HEADER_HEIGHT / 2, right - left, 30, {0, 0, 0, 1});
    area->onTap = [open = std::move(open)](TouchEvent&) {
        // The window would go with this screen, and its question stay.
        if (gameMaster().fade->isFading()) return true;
        gameMaster().sound->play("sound/click.wav");
        open();
        return true;
    };
}

void Header::draw(double money, double gem, double stamina, double staminaMax) {
    if (!alive(group_)) return;
    money_.count(money);
    gem_.count(gem);
    updateStaminaGage(stamina, staminaMax);
}

void Header::writeStamina(double value, double maximum) {
    stamina_->setText(numberText(std::floor(value)) + "/" + numberText(maximum));
}

// The text starts again from the previous target, while the bar moves from wherever it is. The bar
// is stretched around its centre, so x has to move along with the width to hold the left end: with
// that end at 55, a width of 25 needs x at 67.5. The tween comes before the early return because a
// new maximum changes the width even when the value stays the same.
void Header::updateStaminaGage(double value, double maximum) {
    cancel(staminaRunning_);
    double from = std::exchange(oldStamina_, value);
    writeStamina(from, maximum);
    double width = staminaWidth(value, maximum), left = frame_->x - frame_->shownWidth() / 2;
    tweenTo(bar_, {.time = 1100, .x = left + width / 2, .width = width});
    if (from == value) return;
    staminaRunning_ = countTo(stamina_, from, value, 32, 31.17,
                              [=, this](double number) { writeStamina(number, maximum); });
}

// The old line goes first in every case, so an empty text simply clears it.
void Header::showCountdown(const std::string& text) {
    del(countdown_);
    if (text.empty() || !alive(group_)) return;
    countdown_ = newText(group_, text, 105, countdownY, {.size = 8, .color = white});
}
