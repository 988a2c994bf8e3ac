/*
 * Plays a scripted fight as a chain of callbacks, each starting the next, from the walk onto the
 * stage to the black screen. Two clocks drive it: walk() and wait() run as transitions of the
 * fight and stand still with it, while after() on the layer and the tweens of the display go on.
 * The callbacks hold a bare `this`, so the scene must live as long as they can fire. frame() sets
 * the chain going once the battle runs, and from then on places the health bars.
 */
#include "battle/flow/demo_scene.h"

#include "chara/motion_names.h"
#include "engine/tween.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/sound_effects.h"
#include "ui/label.h"

namespace {

constexpr double besideTheStage = 500;
constexpr double overHero = 108, overFoe = 198;  // where their health stands, from the feet

struct Cue {
    double time;  // since the two fight by themselves
    const char* text;
    bool isSystem = false;
};
// The times count from letThemFight(). The last line, at 7000, comes after fadeOut() has begun at
// 6500, but well before the screen darkens.
constexpr Cue cues[] = {
    {200, "スキル【しじまのとばり】を使用", true},
    {500, "レント : くっ……声が、消えていく！"},
    {2000, "レント : でも、灯りは渡さない！"},
    {3200, "スキル【灯火の連斬】を使用", true},
    {4500, "レント : とどけえっ！"},
    {7000, "レント : ……うそだ。まだ、立ってる！？"},
};

// His name, on a plate behind the bar. Gives what lies on its framed ground.
Ref<Group> addPlate(const Ref<BarGauge>& gauge, const std::string& title, const std::string& name) {
    auto plate = Group::make(gauge);
    Rectangle::make(plate, -83, -28, 116, 36, {0, 50, 100, 150}, 4);
    Polygon::make(plate, {{-77, -24}, {-37, -24}, {-32, -14}, {23, -14}, {23, -12}, {-77, -12}},
                  {0, 25, 50, 150});
    auto write = [&](const std::string& text, double x, double y, double size) {
        return newText(plate, text, x, y,
                       {.size = size, .color = Color{0, 5, 10}, .outline = Outline::Kind::white});
    };
    fitWidth(write(title, -55, -17, 6), 40);
    write(name, 0, -19, 9);
    write("HP", -35, 0, 8);
    plate->toBack();
    // The frame hangs on the gauge and not on the plate, so it stays to be seen when revealFoe()
    // hides the plate.
    auto frame = Rectangle::make(gauge, -85, -30, 120, 40, {255, 255, 255, 150}, 6);
    frame->stroke = {255, 197, 58};
    frame->strokeWidth = 1.5;
    // Sent back after the plate, so it ends up behind it.
    frame->toBack();
    return plate;
}

// It goes before her, and before the dark.
void passHush() { gameMaster().sound->play("sound/story/hush.wav"); }

}  // namespace

DemoScene::DemoScene(Battle& battle, BattleShow& show, const Ref<Group>& layer, std::function<void()> onEnd)
    : battle_(battle), show_(show), layer_(layer), chat_(Group::make(layer)), onEnd_(std::move(onEnd)) {}

void DemoScene::frame() {
    // begin() sets hero_, so this happens once.
    if (!hero_ && battle_.isRunning()) begin();
    if (!hero_) return;
    showHealth(*hero_, overHero);
    if (!isFoeKnown_) return;
    showHealth(*foe_, overFoe);
    // Repeated in each frame after showHealth(), so that the bar stays away as long as the plate
    // does; the end of the spin in revealFoe() brings both.
    if (!foePlate_->visible) show_.healthOf(*foe_)->bar->visible = false;
}

void DemoScene::showHealth(const Actor& actor, double height) {
    show_.showHealth(actor);
    // Comes after showHealth(), so this height is the one that holds: with his feet at 300 the
    // hero's gauge stands at 192, the foe's at 102.
    show_.healthOf(actor)->y = actor.y - height;
}

void DemoScene::begin() {
    // Needs an actor on each side, as both pointers are used right below. Of several on one side
    // the last would be taken.
    for (StageObject* object : battle_.stage())
        if (Actor* actor = asActor(object)) (actor->type == Side::player ? hero_ : foe_) = actor;
    hero_->noAction = foe_->noAction = true;
    hero_->startXpos = foe_->startXpos = 0;
    hero_->x = -40;
    foe_->x = besideTheStage;
    foe_->y = hero_->y;
    addPlate(show_.healthOf(*hero_), "灯守の見習い", "レント");
    foePlate_ = addPlate(show_.healthOf(*foe_), "しじまの女王", "ノクテア");
    // The hero takes 3000 ms to come in, then 10 pass, the foe takes 4000 and stands for 500: the
    // blow falls 7510 ms of fight time after this.
    walk(*hero_, 80, 3000, [this] {
        wait(10, [this] {
            passHush();
            walk(*foe_, 260, 4000, [this] { wait(500, [this] { strikeHero(); }); });
        });
    });
}

void DemoScene::walk(Actor& actor, double x, double time, std::function<void()> next) {
    scene_.changeMotion(actor, MotionName::walk);
    scene_.ownTransSet(actor, {.time = time, .x = x, .onEnd = [this, &actor, next = std::move(next)] {
                                   // Idle comes before the next step, which may set a motion of
                                   // its own.
                                   scene_.changeMotion(actor, MotionName::idle);
                                   next();
                               }});
}

void DemoScene::wait(double time, std::function<void()> next) {
    // A transition that changes nothing on the hero serves as a timer on the fight's clock.
    scene_.ownTransSet(*hero_, {.time = time, .onEnd = std::move(next)});
}

// These steps are timed with after() and not with wait(): revealFoe() holds the fight at 2700, and
// a timer of the fight would never reach 3700, where callFoesSpecial() releases it.
void DemoScene::strikeHero() {
    scene_.changeMotion(*foe_, MotionName::attack);
    after(400, layer_, [this] { scene_.changeMotion(*hero_, MotionName::damage); });
    after(2700, layer_, [this] { revealFoe(); });
    after(3700, layer_, [this] { callFoesSpecial(); });
}

void DemoScene::revealFoe() {
    battle_.hold();
    isFoeKnown_ = true;
    // Its frame spins in as a dot and widens; then comes what is on it.
    auto gauge = show_.healthOf(*foe_);
    gauge->base->visible = foePlate_->visible = false;
    gauge->xScale = 0.05;
    gauge->yScale = 0.1;
    // Spin and widening take 500 + 250 + 200 = 950 ms, so the gauge is complete just before the
    // fight is released 1000 ms after the hold.
    tweenTo(gauge, {.time = 500, .rotation = 720, .onEnd = [this, gauge] {
                        gauge->rotation = 0;
                        tweenTo(gauge, {.time = 200, .xScale = 1});
                        tweenTo(gauge, {.time = 200, .delay = 250, .yScale = 1, .onEnd = [this, gauge] {
                                            gauge->base->visible = foePlate_->visible = true;
                                        }});
                    }});
}

void DemoScene::callFoesSpecial() {
    battle_.release();
    callSpecial(*foe_);
    after(5000, layer_, [this] { scene_.changeMotion(*foe_, MotionName::idle); });
    after(100, layer_, [this] { letThemFight(); });
}

// The foe stands there and waits; only the hero strikes.
void DemoScene::letThemFight() {
    // All lines are set at once, each with its own timer from the same start, so none waits for
    // the one before.
    for (const Cue& cue : cues)
        wait(cue.time, [this, cue] { say(cue.text, cue.isSystem); });
    hero_->noAction = false;
    after(3000, layer_, [this] { callSpecial(*hero_); });
    wait(6500, [this] { fadeOut(); });
}

void DemoScene::callSpecial(Actor& actor) {
    // The gauge is filled first, so the special doesn't depend on what the actor has gathered in
    // the fight.
    battle_.fillGauge(actor);
    battle_.callSpecial(actor);
}

void DemoScene::say(const std::string& text, bool isSystem) {
    chatTextList_.push_back({text, isSystem});
    chat_->clear();
    // One entry for each line shown, the newest first: it stands at 448, each older one 12 higher,
    // up to the sixth at 388, nearly faded. Older lines are no longer drawn.
    constexpr std::array alphas = {1.0, 1.0, 1.0, 1.0, 0.6, 0.2};
    for (std::size_t i = 0; i < std::min(alphas.size(), chatTextList_.size()); i++) {
        const ChatLine& line = chatTextList_[chatTextList_.size() - 1 - i];
        auto shown = newText(chat_, line.text, 0, 448 - 12 * double(i),
                             {.size = 10,
                              .color = line.isSystem ? Color{127, 255, 89} : white,
                              .outline = Outline::Kind::dark});
        placeLeft(shown, 10);
        shown->alpha = alphas[i];
    }
}

// Counted from here: the mark shows from 500 to 1500, the hush sounds at 2000, the dark grows from
// 3000 to 4000, and onEnd_ comes at 4100.
void DemoScene::fadeOut() {
    auto cover = Rectangle::make(layer_, -50, -50, 420, 580, black);
    cover->alpha = 0;
    after(500, layer_, [this] {
        hero_->noAction = true;
        scene_.changeMotion(*hero_, MotionName::idle);
        auto mark = newText(layer_, "!", 180, 170,
                            {.size = 20, .color = Color{255, 50, 50}, .outline = Outline::Kind::dark});
        after(1000, mark, [mark] { mark->remove(); });
    });
    after(2000, layer_, passHush);
    tweenTo(cover, {.time = 1000, .delay = 3000, .alpha = 1, .onEnd = [this] {
                        gameMaster().bgm->stop(100);
                        after(100, layer_, onEnd_);
                    }});
}
