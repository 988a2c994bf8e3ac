/*
 * Writes the values of a new level into the game state and, apart from that, celebrates them over
 * the screen. The two entry points don't need each other: the celebration takes both old and new
 * values from the reply, so it may run before or after the state has changed. It is a timetable
 * hung on one `holder`: frame and band fly in, the rows follow, then come the sparks and at last
 * the tap that removes the holder with all that lies in it.
 */
#include "windows/level_up.h"

#include "engine/clock.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/label.h"
#include "ui/sparks.h"
#include "ui/tap_mark.h"

namespace {

// Milliseconds from the start. The last row comes at 700 and the band rests at 740, so sparks and
// closing wait until everything can be read.
constexpr double sparksFrom = 1200, sparksEvery = 400, closableFrom = 1400;

Ref<Image> picture(const Ref<Group>& view, const std::string& name, double y, double scale, double alpha) {
    auto image = setImage(view, "image/lvup/" + name + ".png", 0, y, scale);
    image->alpha = alpha;
    return image;
}

// Grows a little too far, to 0.55, and falls back to 0.5. That takes 500 ms, just when the first
// row appears.
void flyIn(const Ref<Image>& frame) {
    tweenTo(frame, {.time = 300,
                    .ease = Ease::inQuart,
                    .y = -10,
                    .xScale = 0.55,
                    .yScale = 0.55,
                    .alpha = 1,
                    .onEnd = [frame] {
                        tweenTo(frame, {.time = 200, .ease = Ease::outQuart, .xScale = 0.5, .yScale = 0.5});
                    }});
}

// Up in three steps; `onEnd` when it has come to rest.
void raise(const Ref<Image>& band, std::function<void()> onEnd) {
    // The steps are written last first, because each names its successor as `onEnd`. The tween at
    // the bottom starts the chain, which takes 300 + 280 + 160 = 740 ms. The tilt goes from the
    // caller's -10 over 5 to 0.
    auto settle = [=] {
        tweenTo(band, {.time = 160,
                       .ease = Ease::inCubic,
                       .xScale = 0.5,
                       .yScale = 0.5,
                       .rotation = 0,
                       .onEnd = onEnd});
    };
    auto swing = [=] {
        tweenTo(band, {.time = 280,
                       .ease = Ease::outCubic,
                       .y = -80,
                       .xScale = 0.55,
                       .yScale = 0.55,
                       .rotation = 5,
                       .onEnd = settle});
    };
    tweenTo(band, {.time = 300, .ease = Ease::inQuart, .y = -40, .alpha = 1, .onEnd = swing});
}

void addRow(const Ref<Group>& view, int row, const std::string& label, const Value& before,
            const Value& after) {
    // Rows 0, 1 and 2 stand at -32, -4 and 24.
    double y = -32.0 + 28 * row;
    auto text = [&](const std::string& words, double x) {
        return newText(view, words, x, y, {.size = 12, .outline = Outline::Kind::dark});
    };
    placeLeft(text(label, 0), -100);
    text(before.text(""), 25);
    auto arrow = setImage(view, "image/ui/general/arrow.png", 55, y, 0.25);
    // Flattens the arrow; its width stays at 0.25.
    arrow->yScale = 0.15;
    text(after.text(""), 85);
}

}  // namespace

// Each present value is also the fallback, so a field missing from the reply leaves the state as
// it was.
void takeLevelUp(const Value& reply) {
    const Value& levelup = reply["levelup"];
    game.LEVEL = levelup["aLv"].whole(game.LEVEL);
    game.UNITLV = levelup["aUnitLv"].whole(game.UNITLV);
    game.STAMINA = levelup["aStamina"].num(game.STAMINA);
    game.STAMINA_MAX = levelup["aStaminaMax"].num(game.STAMINA_MAX);
}

void makeLevelUpView(const Value& reply) {
    const Value& levelup = reply["levelup"];
    if (levelup.isAbsent()) return;
    auto holder = Group::make(gameMaster().front_message, screenWidth / 2, screenHeight / 2);
    auto dim = Rectangle::make(holder, -210, -290, 420, 580, {10, 10, 10, 200});
    touchOff(dim);
    // `view` counts from the middle of the screen. `sparks` is shifted back by the holder's own
    // place, so its origin is that of `front_message`.
    auto view = Group::make(holder), sparks = Group::make(holder, -holder->x, -holder->y);

    auto frame = picture(view, "frame", 40, 0.1, 0.2);
    // The lights are made now, so that they lie between frame and band, but stay invisible until
    // the band has come to rest.
    auto ring = picture(view, "e03", -90, 0.5, 0), otherRing = picture(view, "e04", -90, 0.5, 0),
         glow = picture(view, "e02", -90, 0.5, 0), core = picture(view, "e01", -90, 0.5, 0);
    auto band = picture(view, "obi", 20, 0.1, 0.2);
    band->rotation = -10;
    gameMaster().sound->play("sound/ui/rank.wav");
    flyIn(frame);
    raise(band, [=] {
        for (const auto& light : {ring, otherRing, glow, core})
            light->alpha = 1;
        repeatMotion(ring, 1500, {.rotation = 360});
        repeatMotion(otherRing, 1500, {.rotation = -360});
        repeatMotionB(glow, 1000, {.xScale = 0.7, .yScale = 0.7, .alpha = 0.9});
        repeatMotionB(core, 500, {.xScale = 0.7, .yScale = 0.7, .alpha = 0.9});
    });

    const std::tuple<std::string, const char*, const char*> rows[] = {
        {getWord("teamlv"), "bLv", "aLv"},
        {"最大" + getWord("stamina"), "bStaminaMax", "aStaminaMax"},
        {"装備の最大熟練Lv", "bUnitLv", "aUnitLv"}};
    for (int row = 0; const auto& [label, before, now] : rows) {
        // The rows come at 500, 600 and 700 ms, when the caller's `reply` may be gone; so each
        // closure takes its own values along.
        after(500 + 100 * row, view, [=, was = levelup[before], is = levelup[now], label = label] {
            addRow(view, row, label, was, is);
        });
        row++;
    }
    after(sparksFrom, sparks, [sparks] {
        burstOfSparks(sparks, 0);
        every(sparksEvery, sparks, [sparks] { burstOfSparks(sparks, 0); });
    });
    // Until now `dim` has no `onTap`, so an impatient tap can't end the celebration before it has
    // been seen.
    after(closableFrom, holder, [=] {
        addTapMark(holder, 0, 64);
        dim->onTap = [holder](TouchEvent&) {
            gameMaster().sound->play("sound/click.wav");
            holder->remove();
            return true;
        };
    });
}
