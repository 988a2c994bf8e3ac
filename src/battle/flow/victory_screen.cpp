/*
 * Plays the victory screen as a chain of timed steps: title and stars, party and hero growth,
 * drops, bonus chests and finally the buttons. Each step draws its part at `cursor_`, moves that
 * down, and schedules the next, which starts without a wait when there was nothing to show. The
 * content sits in a list that stays locked until the finds reach below its window. The timers of
 * the chain hold a shared pointer to the screen object, so show() needs an object that is already
 * owned by a shared_ptr.
 */
#include "battle/flow/victory_screen.h"

#include "battle/flow/victory_goods.h"
#include "battle/flow/victory_rows.h"
#include "engine/clock.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "ui/label.h"
#include "ui/push.h"
#include "ui/sparks.h"

namespace {

// Of the 165 taken from the screen's height, 90 lie above the list and 75 below it, where the
// buttons stand.
constexpr double contentTop = 90, contentHeight = screenHeight - 165;

// Light runs over the picture twice in a while.
void glow(const Ref<Image>& picture) {
    // The end of each run starts the next wait, so the light returns every 1100 ms.
    after(500, picture, [picture] {
        picture->filter = Filter::exposure(0);
        tweenTo(picture, {.time = 600, .ease = Ease::thereAndBack, .filter = 0.6, .onEnd = [picture] {
                              glow(picture);
                          }});
    });
}

const char* wordOf(int stars) {
    if (stars >= 3) return "全員生還!";
    return stars == 2 ? "1人ダウン..." : "2人以上ダウン...";
}

// Each star bounces into its place.
void landStar(const Ref<Group>& screen, double x, double y) {
    auto star = setImage(screen, "image/ui/result/star.png", x, y, 0.1);
    double delay = 0;
    // The sizes overshoot and settle, 50 ms each, and end at 0.5, the scale of the grey star
    // underneath.
    for (double size : {0.6, 0.5, 0.55, 0.5}) {
        tweenTo(star, {.time = 50, .delay = delay, .xScale = size, .yScale = size});
        delay += 50;
    }
    glow(star);
}

void flashStar(const Ref<Group>& screen, double x, double y) {
    auto light = setImage(screen, "image/battle/eff_1_2.png", x, y, 0.4);
    light->blend = Blend::additive;
    light->alpha = 0;
    tweenTo(light, {.time = 50, .alpha = 1});
    tweenTo(light, {.time = 100, .delay = 50, .xScale = 0.7, .yScale = 0.7, .alpha = 0, .onEnd = [light] {
                        light->remove();
                    }});
}

void addButton(const Ref<Group>& screen, const char* picture, double x, std::function<void()> action) {
    auto button = setImage(screen, "image/ui/result/" + std::string(picture) + ".png", x, 440, 0.5);
    tweenFrom(button, {.time = 500, .alpha = 0});
    Push(button, [button, action = std::move(action)](PressEvent&) {
        // Taps do nothing until the button has faded in fully, so a tap meant for the animation
        // can't leave the screen.
        if (button->alpha >= 1) action();
    });
}

}  // namespace

VictoryScreen::VictoryScreen(const Ref<Group>& layer, Victory victory)
    : screen_(Group::make(layer)), victory_(std::move(victory)) {}

void VictoryScreen::show() {
    auto cover = addVeil(screen_, 200);
    tweenFrom(cover, {.time = 200, .alpha = 0});
    addTitle();
    // The third star lands 1300 ms after the start, at 500 + 2 * 400, and the content follows at
    // that moment.
    after(1300, screen_, [self = shared_from_this()] {
        setImage(self->screen_, "image/ui/result/line01.png", screenWidth / 2, 84, 0.5);
        self->addContent();
        self->burst();
    });
}

void VictoryScreen::addTitle() {
    auto title = setImage(screen_, "image/ui/result/resultTitle.png", screenWidth / 2, 0, 0.5);
    placeTop(title, 20);
    // The stars take their height from the title, so it has to be placed first.
    if (victory_.showsStars) return addStars(208, title->y);
    glow(setImage(screen_, "image/ui/result/victory.png", title->x + 85, title->y, 0.5));
}

void VictoryScreen::addStars(double x, double y) {
    constexpr double starsApart = 40;
    // Values outside the range are pulled in, so at least one star lights up even when the outcome
    // says 0.
    int stars = std::clamp(victory_.outcome.survivorStars, 1, 3);
    for (int i = 0; i < 3; i++) {
        double at = x + starsApart * i;
        setImage(screen_, "image/ui/result/star.png", at, y, 0.5)->fill = {80, 80, 80};
        if (i >= stars) continue;
        // The flash starts 50 ms ahead of its star and takes 50 ms to reach full light, so it is
        // brightest as the star comes in.
        after(450 + 400 * i, screen_, [=, this] { flashStar(screen_, at, y); });
        after(500 + 400 * i, screen_, [=, this] { landStar(screen_, at, y); });
    }
    auto word = newText(screen_, wordOf(stars), x + starsApart, y - 28,
                        {.size = 15, .color = white, .outline = Color{193, 139, 0}});
    tweenFrom(word,
              {.time = 1050, .alpha = 0, .onEnd = [word] { repeatMotionB(word, 1800, {.alpha = 0.5}); }});
}

void VictoryScreen::addContent() {
    content_ = Group::make(screen_, 0, contentTop);
    list_ = ScrollView::set({.group = content_,
                             .maskGroup = Group::make(screen_),
                             .controlRect = {screenWidth / 2, contentTop, screenWidth, contentHeight},
                             .scroll = {}});
    // Dragging stays off until showGoods() finds the list longer than its window.
    list_->touchFlag = false;
    if (victory_.showsPartyGrowth) {
        // The level before the fight is preferred; failing that, the reply's level, and then the
        // stored one.
        int level = victory_.reply["levelup"]["bLv"].whole(victory_.reply["lv"].whole(game.LEVEL));
        addPartyGrowth(screen_, content_, cursor_, level, victory_.reply, victory_.outcome.goldEarned);
        cursor_ += 25;
    }
    addGrowth();
}

void VictoryScreen::addGrowth() {
    addHeroGrowth(content_, cursor_, victory_.party, victory_.reply, victory_.helper);
    cursor_ += 140;
    after(800, screen_, [self = shared_from_this()] { self->addGoods(); });
}

void VictoryScreen::addGoods() {
    // Kept as the place to scroll to: both drops and bonus chests bring the list here.
    goods_ = cursor_;
    auto end = addDrops(content_, cursor_, victory_.outcome.dropTally);
    if (!end) return addLuck();
    // One row of drops ends 74 below the cursor and two rows end at 122, so both leave the usual
    // 125. Three rows end at 170, and the cursor follows them.
    cursor_ = std::max(cursor_ + 125, *end);
    showGoods(*end);
    after(800, screen_, [self = shared_from_this()] { self->addLuck(); });
}

void VictoryScreen::addLuck() {
    auto end = addLuckyChests(content_, cursor_, victory_.reply);
    if (!end) return addButtons();
    showGoods(*end);
    after(1000, screen_, [self = shared_from_this()] { self->addButtons(); });
}

// A list that has grown beyond its place scrolls to what was found, and can be dragged back.
void VictoryScreen::showGoods(double end) {
    if (end <= contentHeight) return;
    // The range is at least `goods_`, the place the next line scrolls to, and more when the end
    // lies further down.
    list_->setViewHeight(std::max(goods_, end - contentHeight));
    list_->setYpos(goods_, 1800, Ease::outQuad);
    list_->touchFlag = true;
}

void VictoryScreen::addButtons() {
    addButton(screen_, "next", 270, victory_.leave);
    // "next" is made in any case, "repeat" only when the caller gave an action for it. The caller
    // hears of the finished screen last, when the buttons already exist.
    if (victory_.repeat) addButton(screen_, "repeat", 180, victory_.repeat);
    if (victory_.onShown) victory_.onShown();
}

// Fireworks, behind everything but the dark.
void VictoryScreen::burst() {
    // Each burst books the next, 500 to 800 ms later.
    after(400 + showRandom().between(100, 400), screen_, [self = shared_from_this()] { self->burst(); });
    burstOfSparks(screen_, 1);
}
