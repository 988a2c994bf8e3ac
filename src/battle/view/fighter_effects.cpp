/*
 * Draws the short-lived effects around a fighter, in two ways. Numbered pictures go to the shared
 * Flipbooks, while rings, sparks and words are single pictures moved by tweens that remove them
 * when they end. All but the words are children of the figure's group and so move with it; words
 * get the separate layer and need the figure's place worked out.
 */
#include "battle/view/fighter_effects.h"

#include "engine/random.h"
#include "engine/tween.h"
#include "shell/images.h"

FighterEffects::FighterEffects(const Ref<Group>& words, Flipbooks& flipbooks, BattleTime& time)
    : words_(words), flipbooks_(flipbooks), time_(time) {}

// A ring of light that runs away from the blow.
void FighterEffects::showShock(const FigureView& view) {
    auto ring = setImage(view.group(), "image/battle/ring.png", 0, -48, 0.25);
    time_.tr(ring, {.time = 220,
                    .ease = Ease::outQuad,
                    .xScale = 0.95,
                    .yScale = 0.95,
                    .alpha = 0,
                    .tag = "effect",
                    .onEnd = [ring] { ring->remove(); }});
}

void FighterEffects::showGreatSpark(const FigureView& view) {
    flipbooks_.play(view.group(), "image/battle/effect/hit/great",
                    {.ticks = 4, .y = -48, .xScale = double(view.actor().cd())});
}

// Magic, and whatever strikes with another attribute than the fighter's own, bursts in that colour.
void FighterEffects::showElement(const BattleWatcher::Hit& hit, const FigureView& view) {
    // An attribute outside the table shows nothing, and the check must come before the name is
    // looked up by that index.
    if (hit.atb < 1 || hit.atb >= int(attributeNames.size())) return;
    // Type 'm' bursts even in the striker's own attribute; other types do so only when it differs
    // from his first one.
    if (hit.type != 'm' && hit.atb == hit.by.atbs[0]) return;
    std::string name(attributeNames[std::size_t(hit.atb)]);
    flipbooks_.play(view.group(), "image/battle/effect/burst/" + name, {.ticks = 4, .y = -48});
}

// Sparks of light that leave the fallen and burn out.
void FighterEffects::burst(const FigureView& view) {
    const Actor& actor = view.actor();
    int count = 40 + showRandom().between(0, 29);
    for (int i = 1; i <= count; i++) {
        // The small addend keeps every tenth spark from a scale of exactly zero.
        auto spark = setImage(view.group(), "data/particle/texture.png", 0, -40, 0.1 * (i % 10) + 0.001);
        spark->blend = Blend::additive;
        spark->fill = {255, 255, 204};
        // Spark 5 on a body of scale 1 reaches 25 + 15 = 40, doubled to 80 because 5 % 4 is 1, and
        // flies for 375. The angle is i in radians, which scatters neighbours around the circle.
        double reach = (25 + (i % 30) * 3) * std::abs(actor.imgXScale) * (i % 4 == 1 ? 2 : 1);
        double size = spark->xScale * ((i + actor.index) % 15 * 0.1 + 0.3), time = 100 + (i % 10) * 55;
        time_.tr(spark, {.time = time,
                         .ease = Ease::outQuad,
                         .x = reach * std::cos(i),
                         .y = -40 + reach * std::sin(i),
                         .xScale = size,
                         .yScale = size,
                         .rotation = 6 * i % 360,
                         .tag = "effect",
                         .onEnd = [spark] { spark->remove(); }});
        // This tween does not go through time_.tr, so the speed is divided out here. At speed 2, a
        // flight of 375 waits 93.75 and then fades for 93.75, turning from pale yellow to orange.
        Tween end = {.time = time / 2 / time_.speed, .delay = time / 2 / time_.speed, .tag = "effect"};
        tweenNumber(spark, 0, 1, end, [spark](double done) {
            spark->alpha = 1 - done;
            spark->fill = {255, 255 - 153 * done, 204 - 204 * done};
        });
    }
}

void FighterEffects::show(const FigureView& view, EffectKind kind) {
    const Actor& actor = view.actor();
    // The sign of the vertical scale is dropped, so the skill aura grows with the body but is not
    // turned over by it.
    double side = actor.cd(), body = std::abs(actor.imgYScale);
    if (kind == EffectKind::heal)
        flipbooks_.play(view.group(), "image/battle/heal/regain",
                        {.ticks = 6, .y = -48, .xScale = 1.6 * side, .yScale = 1.6});
    else if (kind == EffectKind::skill)
        flipbooks_.play(view.group(), "image/battle/skill/skill",
                        {.ticks = 6,
                         .y = -60 * body,
                         .xScale = 1.25 * side * body,
                         .yScale = 1.25 * body,
                         .isBehind = true});
    else {
        // Every kind that is neither heal, skill nor damage ends up as the shield.
        std::string name = kind == EffectKind::damage ? "hit" : "shield";
        flipbooks_.play(view.group(), "image/battle/effect/" + name + "/" + name,
                        {.ticks = 4, .y = -48, .xScale = side});
    }
}

void FighterEffects::floatWord(const FigureView& view, const std::string& picture) {
    auto [x, feet] = view.place();
    auto word =
        setImage(words_, "image/battle/" + picture + ".png", x, feet - (view.isHero() ? 34 : 88), 0.5);
    double half = word->width() / 2;
    // A word 60 wide at x = 10 is moved to 30, so that it starts whole on the screen. The tweens
    // below count from this corrected x, not from the fighter's.
    word->x = std::clamp(word->x, half, screenWidth - half);
    x = word->x;
    word->alpha = 0;
    time_.tr(word, {.time = 200, .ease = Ease::outExpo, .x = x - 15, .alpha = 1, .tag = "font"});
    // It begins 200 after the first tween has ended, so the word stands still in between and the
    // two do not fight over x and alpha.
    time_.tr(word, {.time = 200,
                    .delay = 400,
                    .ease = Ease::inExpo,
                    .x = x - 30,
                    .alpha = 0,
                    .tag = "font",
                    .onEnd = [word] { word->remove(); }});
}
