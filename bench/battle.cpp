// A fight at its height: ten figures, forty numbers, gauges, sparks, light, and colours that change.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "chara/new_chara.h"
#include "engine/tween.h"
#include "shell/particles.h"
#include "ui/gauge.h"
#include "ui/label.h"

namespace {

constexpr int fighters = 10;

// Ten figures stand from x 40 to 274, in three rows at y 250, 264 and 278 by turns.
Point placeOf(int fighter) { return {40.0 + 26 * fighter, 250.0 + 14 * (fighter % 3)}; }

// Even numbers attack and odd ones walk, each from a frame of its own, so the figures are not in
// step. Figures 0, 4 and 8 get the exposure filter, and the gauges go from a tenth to full.
void addFighter(int number) {
    auto [x, y] = placeOf(number);
    auto chara = newChara(stage(), std::to_string(10001 + number), number % 2 ? "walk" : "attack");
    chara->x = x;
    chara->y = y;
    chara->setFrame(1 + number);
    if (number % 4 == 0) chara->changeEffect(Filter::exposure(1));
    updateGauge(makeGauge(stage(), x, y - 70, 24, 3, black, {90, 220, 60}), number + 1, fighters);
}

// Numbers rise and fade, each at a moment of its own.
void addNumbers() {
    // Each figure gets four numbers, 10 apart in height; all end 160 above its place. The delays
    // run from 0 to 780.
    for (int i = 0; i < 40; i++) {
        auto [x, y] = placeOf(i % fighters);
        auto number = newLabel(stage(), std::to_string(1234 + 77 * i), x, y - 20 - i, 14);
        tweenTo(number, {.time = 20000, .delay = 20.0 * i, .y = y - 160, .alpha = 0.4});
    }
}

void addSparks() {
    for (int i = 0; i < 4; i++) {
        // Figures 1, 3, 5 and 7, which are among the walking ones.
        auto [x, y] = placeOf(2 * i + 1);
        Emitter::make(stage(), loadParticles("data/particle/particleTap/"), x, y - 30);
        auto light = Image::make(stage(), "data/particle/texture.png", x, y - 30);
        light->blend = Blend::additive;
        tweenTo(light, {.time = 20000, .rotation = 2000});
    }
}

}  // namespace

// The whole scene is set up before the frames are measured, and the draw calls are read from the
// same engine afterwards.
void battle() {
    Engine engine(withAssets());
    auto ground = Image::make(stage(), "image/document/battle_bg/forest.png", 160, 240);
    ground->xScale = ground->yScale = 0.5;
    for (int i = 0; i < fighters; i++)
        addFighter(i);
    addNumbers();
    addSparks();
    printFrames("battle-frame", engine);
    print("battle-calls", engine.drawCalls(), "calls");
}
