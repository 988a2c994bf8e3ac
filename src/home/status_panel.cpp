/*
 * Draws the player's plate and its experience bar from the game's state. show() throws the old
 * plate away and builds another; updateExpGage() changes only bar and numbers, and therefore does
 * nothing until show() has made them.
 */
#include "home/status_panel.h"

#include "engine/tween.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "ui/hero_thumb.h"
#include "ui/panel_texts.h"
#include "ui/push.h"

namespace {

constexpr double barLeft = -13, barY = 3, expRight = 74;

}  // namespace

StatusPanel::StatusPanel(const Ref<Group>& page, std::function<void()> onAvatar)
    : page_(page), onAvatar_(std::move(onAvatar)) {}

void StatusPanel::show() {
    if (game.NAME.empty()) game.NAME = "名前未入力さん";
    del(panel_);
    panel_ = Group::make(page_, 105, 66);
    setImage(panel_, "image/ui/home/playerbase.png", 5, 0, 0.5);
    leftLabel(panel_, game.NAME, -42, -12, 12, white, 105);
    leftLabel(panel_, "pLv", -44.5, barY, 9, {255, 226, 120});
    leftLabel(panel_, std::to_string(game.LEVEL), -28, barY, 10, white, 13);
    addExp();
    auto face = makeHeroThum(panel_, -69, 0, game.AVATAR, HeroThumbStyle::none());
    scaleToWidth(face, 45);
    if (onAvatar_) Push(face, [this](PressEvent&) { onAvatar_(); });
    tweenFrom(panel_, {.time = 300, .ease = Ease::outBack, .y = panel_->y + 5, .alpha = 0});
}

void StatusPanel::addExp() {
    Rectangle::make(panel_, barLeft - 1, barY - 4, 89, 8, {40, 14, 4}, 4);
    bar_ = setImage(panel_, "image/ui/home/expgage.png", 0, barY);
    bar_->yScale = 0.5;
    exp_ = newLabel(panel_, "-/-", 0, 14, 9);
    placeRight(exp_, expRight);
    // At the highest level the bar is hidden and the text stays "-/-".
    bar_->visible = game.LEVEL < game.LEVEL_MAX;
    if (bar_->visible) updateExpGage(game.EXP, false);
}

void StatusPanel::updateExpGage(double exp, bool animate) {
    if (!alive(bar_)) return;
    // Held at what the level asks: 130 of 100 reads "100/100" and the bar doesn't run past its
    // end.
    exp = std::min(exp, game.NEXTEXP);
    exp_->setText(numberText(exp) + "/" + numberText(game.NEXTEXP));
    placeRight(exp_, expRight);
    double share = game.NEXTEXP > 0 ? exp / game.NEXTEXP : 0;
    // The bar shrinks about its middle, so x moves along to hold the left end at -13. With a width
    // of 100 and a share of 0.4 the middle goes to 7 and the bar reaches from -13 to 27.
    tweenTo(bar_,
            {.time = animate ? 1000.0 : 0.0, .x = barLeft + share * bar_->width() / 2, .xScale = share});
}
