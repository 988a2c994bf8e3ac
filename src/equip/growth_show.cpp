/*
 * Plays the two films as chains of timed steps over a dark veil. Each film has one group, `show`,
 * which holds everything drawn and to which its timers are tied. The steps don't wait for each
 * other but rely on times that add up, so changing one duration means changing the later ones as
 * well. `onEnd` comes last and leads on to what the caller shows next.
 */
#include "equip/growth_show.h"

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/particles.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "ui/item_thumb.h"

namespace {

constexpr double middleX = screenWidth / 2, middleY = screenHeight / 2 - 40;

Ref<Group> darken(const Ref<Group>& layer, double alpha) {
    auto show = Group::make(layer);
    addVeil(show, alpha);
    return show;
}

Ref<ItemThumb> addPiece(const Ref<Group>& show, const Equip& piece, int star) {
    return makeItemThum(show, middleX, middleY, piece.no, {.lv = piece.lv, .evo = star, .mix = piece.color});
}

void fadeOut(const Ref<Group>& show, double time) {
    // The handler holds `show` itself, so the group lasts until the fade has ended and it can be
    // removed.
    tweenTo(show, {.time = time, .alpha = 0, .onEnd = [show] { show->remove(); }});
}

// The star falls onto its place, large at first.
void dropStar(const Ref<ItemThumb>& thumb, int star) {
    // Stars count from 1 and places from 0, so star 3 falls on place 2. Without such a place no
    // star falls, but the film runs on.
    if (star < 1 || star > int(thumb->star.size())) return;
    auto place = thumb->star[std::size_t(star - 1)];
    auto red = setImage(thumb, "image/ui/general/thum_redstar.png", place->x, place->y);
    // The red star ends exactly as large as the place it covers: a place 20 wide at scale 0.5 and
    // a red image 40 wide give 0.25, so it starts at 1.75.
    double xScale = place->xScale * place->width() / red->width();
    double yScale = place->yScale * place->height() / red->height();
    red->xScale = xScale * 7;
    red->yScale = yScale * 7;
    red->alpha = 0;
    tweenTo(red, {.time = 900, .ease = Ease::inExpo, .xScale = xScale, .yScale = yScale, .alpha = 1});
}

// Milliseconds. They are chosen by `playPromotion` and not in `fly`, because it must know when the
// last material arrives.
struct Flight {
    double time, delay;
};

// A material rises, and flies into the piece, which trembles.
void fly(const Ref<Group>& show, int material, int level, double x, Flight flight,
         const Ref<ItemThumb>& target) {
    constexpr double y = 322;
    // Thumb and frame share this group, so they rise, fly and fade together.
    auto part = Group::make(show, x, y);
    auto thumb = makeItemThum(part, 0, 0, material, {.evo = level});
    thumb->xScale = thumb->yScale = 40 / thumb->getHeight();
    auto frame = Rectangle::make(part, -21, -21, 42, 42, {0, 0, 0, 0}, 5);
    frame->stroke = {150, 255, 60};
    frame->strokeWidth = 3;
    frame->alpha = 0;
    // The rise ends at 250 + 500 = 750 ms. The frame then takes 200 + 800 ms to appear, just the
    // 1000 ms before the flight, which so begins at 1750 ms plus its own delay.
    tweenTo(part, {.time = 500, .delay = 250, .ease = Ease::outCirc, .y = y - 15, .onEnd = [=] {
                       tweenTo(frame, {.time = 800, .delay = 200, .ease = Ease::outCirc, .alpha = 1});
                       after(1000, part, [=] {
                           tweenTo(part, {.time = flight.time,
                                          .delay = flight.delay,
                                          .ease = Ease::inBack,
                                          .x = target->x,
                                          .y = target->y - 10,
                                          .xScale = 1.2,
                                          .yScale = 1.2,
                                          .alpha = 0,
                                          .onEnd = [=] {
                                              // Each arrival lifts the piece by 1.5 and nothing
                                              // sets it back; its last motion goes to a fixed
                                              // place, so the sum does no harm.
                                              target->y -= 1.5;
                                              target->flash();
                                              gameMaster().sound->play("sound/ui/gacha4.wav");
                                              part->remove();
                                          }});
                       });
                   }});
}

}  // namespace

void playNewStar(const Ref<Group>& layer, const Equip& before, int star, std::function<void()> onEnd) {
    auto show = darken(layer, 150);
    Emitter::make(show, loadParticles("data/particle/evo/"), middleX, middleY);
    // Drawn with one star fewer than it will have, so the place for the new one is still open.
    auto thumb = addPiece(show, before, star - 1);
    thumb->xScale = thumb->yScale = 1.1;
    tweenTo(thumb, {.time = 150, .ease = Ease::outQuart, .xScale = 1.8, .yScale = 1.8});
    after(150, show, [=] { dropStar(thumb, star); });
    // The star starts at 150 ms and falls for 900, so the flash meets its landing.
    after(1050, show, [=] { thumb->flash(); });
    tweenTo(thumb,
            {.time = 600, .delay = 1850, .x = 220, .y = 200, .xScale = 1.1, .yScale = 1.1, .rotation = 540});
    // The spin starts at 1850 ms and lasts 600, which gives 2450. `onEnd` runs as the fade begins,
    // so the next window already stands while the film disappears.
    after(2450, show, [=] {
        fadeOut(show, 255);
        onEnd();
    });
}

void playPromotion(const Ref<Group>& layer, const Equip& before, std::function<void()> onEnd) {
    auto show = darken(layer, 160);
    auto particles = Emitter::make(show, loadParticles("data/particle/mix/"), middleX, middleY);
    auto thumb = addPiece(show, before, before.star);
    thumb->xScale = thumb->yScale = 1.8;
    gameMaster().sound->play("sound/ui/forge.wav");
    double last = 0;
    for (std::size_t i = 0; i < before.slots.size(); i++) {
        Flight flight = {double(showRandom().between(800, 1300)), double(showRandom().between(50, 350))};
        fly(show, before.slots[i].no, before.slots[i].lv, 44 + 46.3 * double(i), flight, thumb);
        // Keeps the slowest flight, between 850 and 1650 ms; with no slots it stays 0.
        last = std::max(last, flight.time + flight.delay);
    }
    // 1750 is what `fly` spends before its flight: 250 + 500 + 1000. The two must be changed
    // together, or the piece would spin before the last material has arrived.
    double arrived = 1750 + last;
    // The spin lasts from 150 to 750 ms after the last arrival; then the show fades for 100 ms and
    // is removed at 900, before `onEnd` is called.
    after(arrived + 150, show, [=] {
        gameMaster().sound->play("sound/ok.wav");
        tweenTo(thumb, {.time = 600,
                        .x = 220,
                        .y = 100,
                        .xScale = 1.1,
                        .yScale = 1.1,
                        .rotation = 540,
                        .onEnd = [particles] { particles->stop(); }});
    });
    after(arrived + 750, show, [=] { tweenTo(show, {.time = 100, .alpha = 0}); });
    after(arrived + 900, show, [=] {
        show->remove();
        gameMaster().sound->play("sound/ui/equip_sublimation.wav");
        onEnd();
    });
}
