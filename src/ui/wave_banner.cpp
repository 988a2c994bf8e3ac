/*
 * Announces a wave with a slanted band and words that fly in over the front layer, drift and fade.
 * Both parts start invisible and run through three tweens each, joined only by their delays, and a
 * timer then removes the whole group.
 */
#include "ui/wave_banner.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/sound_effects.h"
#include "ui/label.h"
#include "ui/stamps.h"

namespace {

constexpr double tilt = -30;

// Each tween starts when the one before it ends: 250 + 200 = 450, 450 + 600 = 1050, 1050 + 300 =
// 1350. A change to one time must be carried on to the later delays.
void moveBand(const Ref<Rectangle>& band) {
    tweenTo(
        band,
        {.time = 200, .delay = 250, .ease = Ease::outCirc, .x = 80, .y = 80, .alpha = 0.95, .height = 30});
    tweenTo(band, {.time = 600, .delay = 450, .height = 40});
    tweenTo(band, {.time = 300, .delay = 1050, .ease = Ease::outCirc, .alpha = 0, .height = 60});
}

void moveText(const Ref<Text>& text) {
    // The text starts 130 later than the band but arrives with it: 380 + 70 = 450.
    tweenTo(text, {.time = 70, .delay = 380, .ease = Ease::outCirc, .x = 90, .y = 75, .alpha = 0.95});
    tweenTo(text, {.time = 600, .delay = 450, .x = 95, .y = 72});
    tweenTo(text, {.time = 300, .delay = 1050, .ease = Ease::outCirc, .x = 200, .y = 5, .alpha = 0});
}

}  // namespace

Ref<Group> waveStartEffect(int wave, int lastWave) {
    closeStampWindow();
    gameMaster().sound->play("sound/ui/wave.wav");
    auto banner = Group::make(gameMaster().front_ui);
    auto band = Rectangle::make(banner, 20, 490, 2 * screenWidth, 0, {33, 40, 37});
    band->stroke = {164, 164, 164};
    band->strokeWidth = 2;
    auto text = newText(banner, wave == lastWave ? "FINAL WAVE" : "WAVE " + std::to_string(wave), -40, 155,
                        {.size = 26, .outline = Color{231, 28, 0}});
    band->rotation = text->rotation = tilt;
    band->alpha = text->alpha = 0;
    moveBand(band);
    moveText(text);
    // 1350 is the end of the last tweens, so the group goes only when it has faded out.
    after(1350, banner, [banner] { banner->remove(); });
    return banner;
}
