/*
 * Runs a timed change of views: start shows the touch blocker and picks a sweep, slide or slash by
 * name. Each of these sets its steps on the clock through `at`, calls swap once while the old view
 * is hidden, and finishes with end, which frees touches. Sweeps draw a curtain, slides move the
 * camera itself, and the slash works with a captured picture of the old view. The camera is shared
 * with the game, so end puts it back to rest after it was moved.
 */
#include "shell/transition.h"

#include "engine/clock.h"
#include "engine/random.h"
#include "shell/fade.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/sound_effects.h"

namespace {

constexpr double middleX = screenWidth / 2, middleY = screenHeight / 2;
constexpr const char* effectTag = "effect";

Ref<Image> cover(const Ref<Group>& layer, const std::string& file = "image/ui/white.png") {
    auto image = setImage(layer, file, middleX, middleY);
    image->setWidth(screenWidth);
    image->setHeight(screenHeight);
    return image;
}

// One of the thin streaks that the cut throws off; `kind` runs from 0 to 18 within a burst.
void flySpark(const Ref<Group>& layer, Point from, int kind, int counter) {
    int variant = kind % 10;
    // Kind 13 has variant 3 and flies for 265 ms; as 13 % 4 is 1, it has faded out after half of
    // that.
    double time = 100 + variant * 55, fade = kind % 4 == 1 ? time / 2 : time;
    double length = 0.1 * variant + 0.5;
    auto spark = setImage(layer, "data/particle/texture.png", from.x, from.y);
    spark->xScale = length;
    // The small addition keeps variant 0 from having no height at all.
    spark->yScale = 0.1 * variant + 0.001;
    spark->blend = Blend::additive;
    spark->fill = {255, 255, 204};

    Random& random = showRandom();
    int far = random.between(50, 300), near = random.between(-100, 100);
    // Odd kinds fly 70 to 320 towards smaller y, even ones as far towards larger x; `near` spreads
    // them sideways.
    Point to = kind % 2 ? Point{from.x + near, from.y - 20 - far} : Point{from.x + 20 + far, from.y - near};
    // Between 0.5 and just under 3.5, changing with time and burst.
    double stretch = std::fmod(kind + processorSeconds() + counter, 15) * 0.2 + 0.5;
    tweenTo(spark, {.time = time,
                    .ease = Ease::outQuad,
                    .x = to.x,
                    .y = to.y,
                    .xScale = length * stretch,
                    .rotation = double(random.between(10, 360)),
                    .tag = effectTag,
                    .onEnd = [spark] { spark->remove(); }});
    tweenTo(spark, {.time = fade / 2, .delay = fade / 2, .alpha = 0, .tag = effectTag});
    // The warm white turns to a clear orange.
    tweenNumber(spark, 0, 1, {.time = fade / 2, .delay = fade / 2, .tag = effectTag}, [spark](double share) {
        // The fill's own opacity falls together with the spark's alpha. Halfway the fill is {255,
        // 178.5, 102, 127.5}.
        spark->fill = {255, 255 * (1 - 0.6 * share), 204 * (1 - share), 255 * (1 - share)};
    });
}

}  // namespace

Transition::Transition(GameMaster& gm, const Ref<Group>& parent, std::function<void()> swap)
    : gm_(gm),
      swapViews_(std::move(swap)),
      backdrop_(Rectangle::make(parent, 0, 0, screenWidth, screenHeight, {255, 246, 220})),
      blocker_(Group::make(parent)) {
    // An opacity of 1 out of 255 is as good as invisible.
    auto area = Rectangle::make(blocker_, -50, -50, screenWidth + 50, screenHeight + 50, {0, 0, 0, 1});
    area->onTouch = area->onTap = [](TouchEvent&) { return true; };
    blocker_->visible = false;
    backdrop_->visible = false;
    backdrop_->toBack();
}

// The steps set by `at` capture this object, so they have to end with it.
Transition::~Transition() { life_->endLife(); }

void Transition::start(const std::string& name) {
    // Pictures left from an earlier transition go before new ones are drawn.
    gm_.scene_move_effect->clear();
    gm_.fade->cased = Fade::State::fade;
    blocker_->visible = true;
    isRunning_ = isCovering_ = true;
    if (name == "radialWipe") return sweep(Filter::radialWipe(1), Ease::linear, 10);
    if (name == "iris") return sweep(Filter::iris(1, screenWidth / screenHeight), Ease::inQuad, 0);
    if (name == "slash") return slash();
    // The numbers are where the old view goes: "left" moves it to x 100, and the new one comes in
    // from -100.
    if (name == "left") return slide(100, 0);
    if (name == "right") return slide(-100, 0);
    if (name == "up") return slide(0, 100);
    if (name == "down") return slide(0, -100);
    if (name == "downup") return slide(0, 100, true);
    // An unknown name gives a plain fade out and in, without movement.
    slide(0, 0);
}

void Transition::at(double ms, std::function<void()> step) { after(ms, life_, std::move(step)); }

void Transition::swap() {
    // Cleared before the call, so that code run by the swap already finds the cover lifted, while
    // isRunning stays true until end.
    isCovering_ = false;
    swapViews_();
}

void Transition::end() {
    // The id is 0 until a slide or a slash has moved the camera.
    if (cameraTween_) restCamera();
    blocker_->visible = backdrop_->visible = false;
    gm_.fade->cased = Fade::State::stop;
    isRunning_ = false;
}

// Black closes over the old view by the filter and opens again, mirrored, over the new one.
void Transition::sweep(Filter filter, Ease ease, double swapDelay) {
    constexpr double half = 750;
    auto curtain = cover(gm_.scene_move_effect);
    curtain->fill = black;
    curtain->filter = filter;
    // At 1 the filter leaves the view open, at 0 the black is closed.
    tweenTo(curtain, {.time = half, .ease = ease, .filter = 0});
    at(half, [=, this] {
        curtain->xScale = -1;
        tweenTo(curtain, {.time = half, .ease = ease, .filter = 1});
    });
    // The radial wipe swaps at 760 ms, the iris at 750; both end at 1500.
    at(half + swapDelay, [this] { swap(); });
    at(2 * half, [=, this] {
        curtain->remove();
        end();
    });
}

// The old view moves off and fades; the new one comes from the other side, or rises again from the same.
void Transition::slide(double dx, double dy, bool risesAgain) {
    constexpr double half = 300;
    gm_.sound->play("sound/ui/turn.wav");
    backdrop_->visible = true;
    moveCamera({.time = half, .ease = Ease::outExpo, .x = dx, .y = dy, .alpha = 0});
    at(half, [=, this] {
        // Stopped before the camera is set by hand, or the old tween could still write over the
        // new position.
        cancelTween(cameraTween_);
        gm_.camera->x = -dx;
        // "up" has dy 100: the old view leaves to 100 and the new one starts at -100. "downup"
        // starts it at 100, where the old one vanished.
        gm_.camera->y = risesAgain ? dy : -dy;
        gm_.camera->alpha = 0;
        // The camera's alpha is 0 here, so the exchange itself is not seen.
        swap();
        moveCamera({.time = half, .ease = Ease::outExpo, .x = 0, .y = 0, .alpha = 1});
    });
    at(2 * half, [this] { end(); });
}

void Transition::moveCamera(Tween tween) {
    // One camera tween at a time; two would pull at the same fields.
    cancelTween(cameraTween_);
    cameraTween_ = tweenTo(gm_.camera, std::move(tween));
}

// Whatever became of its way there.
void Transition::restCamera() {
    cancelTween(cameraTween_);
    Group& camera = *gm_.camera;
    camera.x = camera.y = 0;
    camera.xScale = camera.yScale = camera.alpha = 1;
}

// A blade cuts the old view in two; its halves drift apart, and the new view shrinks out of the white between
// them.
void Transition::slash() {
    gm_.sound->play("sound/ui/cut.wav");
    // Made before the halves, so that it lies beneath them and shows white where they part.
    auto base = cover(gm_.scene_move_effect);
    cutInHalves();
    drawSlashLine();
    at(800, [=, this] {
        swap();
        zoomOut();
        tweenTo(base, {.time = 1000, .alpha = 0, .onEnd = [base] { base->remove(); }});
    });
    // The zoom started at 800 takes 500 ms and lands just now. The white fades on until 1800,
    // though touches are free again.
    at(1300, [this] { end(); });
}

void Transition::cutInHalves() {
    constexpr const char* screen = "screen";
    constexpr double maskSize = 128;
    // Has to happen before the swap, as the halves show the old view. The capture's name then
    // serves as an image file for cover.
    capture(gm_.camera, screen);
    for (int side : {-1, 1}) {
        auto half = cover(gm_.scene_move_effect, screen);
        // The same mask serves both halves: its scale is positive for side -1 and negative for
        // side 1, which mirrors it. A half 640 wide gives a factor of 5.
        half->setMask("image/ui/mask_slash.png", -side * half->width() / maskSize,
                      -side * half->height() / maskSize);
        half->filter = Filter::sepia(0);
        int turn = showRandom().between(-2, 5);
        // Side 1 shifts y by 20, side -1 by -20. Each half draws its own turn: 5 gives a rotation
        // of -5 on side 1 and 5 on side -1.
        tweenBy(half, {.time = 400, .y = side * 20, .rotation = -side * turn, .filter = 1});
        // Starts when the drift ends and throws each half a further half screen both ways, so they
        // are gone at 500 ms.
        tweenBy(half, {.time = 100, .delay = 400, .x = side * middleX, .y = side * middleY, .onEnd = [half] {
                           half->remove();
                       }});
    }
}

void Transition::drawSlashLine() {
    const auto& layer = gm_.scene_move_effect;
    auto line = Polygon::make(layer, {{300, 0}, {320, 0}, {320, 20}, {0, 480}});
    line->alpha = 0;
    tweenTo(line, {.time = 40, .alpha = 1});
    // Gone at 800 ms, the moment of the swap.
    tweenTo(line, {.time = 400, .delay = 400, .alpha = 0, .onEnd = [line] { line->remove(); }});

    // Nothing is drawn in this group; it only carries the point where sparks start.
    auto blade = Group::make(layer, screenWidth, 0);
    tweenTo(blade, {.time = 140, .ease = Ease::outCirc, .x = 0, .y = screenHeight, .onEnd = [blade] {
                        blade->remove();
                    }});
    emitSparks(blade, 299);
}

// A burst a frame while the blade moves.
void Transition::emitSparks(const Ref<Group>& blade, int counter) {
    // From 0 to 19 sparks. The counter merely shifts this number and does not end the bursts.
    int count = int(std::fmod(processorSeconds() + counter, 20));
    for (int kind = 0; kind < count; kind++)
        flySpark(gm_.scene_move_effect, {blade->x, blade->y}, kind, counter);
    // The blade owns the timer, so its removal after 140 ms stops the chain.
    after(5, blade, [=, this] { emitSparks(blade, counter - 1); });
}

// The new view shrinks from four times its size.
void Transition::zoomOut() {
    Group& camera = *gm_.camera;
    // At four times its size, a view 300 wide starts at x -400 and reaches to 800, so the screen
    // stays covered.
    camera.x = -screenWidth / 0.75;
    camera.y = -screenHeight / 0.75 - 400;
    camera.xScale = camera.yScale = 4;
    moveCamera({.time = 500, .ease = Ease::inQuad, .x = 0, .y = 0, .xScale = 1, .yScale = 1});
}
