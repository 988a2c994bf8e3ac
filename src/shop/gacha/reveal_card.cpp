/*
 * Plays the opening of the chest and the card that comes out of it, as a timetable of stage->at
 * calls: the rattling from the start, the burst after 700 ms, the card after 1200. Then playCard
 * or playFalseCard takes over, and either calls onEnd 800 ms after the final card has begun to
 * dissolve, while it is still fading. The steps are tied together by their times alone, so whoever
 * changes a duration must check the moments that follow it.
 */
#include "shop/gacha/reveal_card.h"

#include "shell/images.h"
#include "shell/motions.h"

namespace {

constexpr double cardY = -70, cardScale = 0.3;

// One movement after another, each taking over where the last one ended.
void moveInSteps(const Ref<Image>& image, std::vector<Tween> steps, std::size_t from = 0) {
    if (from == steps.size()) return;
    // Tag and onEnd are overwritten here, so a step cannot bring its own.
    Tween step = steps[from];
    step.tag = showTag;
    step.onEnd = [=] { moveInSteps(image, steps, from + 1); };
    tweenTo(image, std::move(step));
}

// Lasts 600 ms in all and so is over before burstOpen replaces the box at 700. The last step
// squashes yScale alone: addChest takes the new chest's scale from xScale, which must stay as it
// was.
void rattle(const Ref<Image>& box) {
    double rest = box->y;
    moveInSteps(box, {{.time = 50, .y = rest - 5, .rotation = 5},
                      {.time = 50, .y = rest - 10, .rotation = -5},
                      {.time = 50, .y = rest - 5, .rotation = 5},
                      {.time = 50, .y = rest, .rotation = 0},
                      {.time = 400, .y = rest + 10, .yScale = 0.75 * box->yScale}});
}

void burstOpen(const Ref<Group>& layer, const Ref<RevealStage>& stage) {
    playSound("ui/gacha5");
    layer->y = 20;
    // Without the tag: whatever cuts the show short, the screen must come to rest.
    tweenTo(layer, {.time = 100, .delay = 500, .y = 0});
    stage->addChest(RevealStage::Chest::open);
    auto light = stage->setFrameAnime("flash2/chestlight", 3, 2, -70, 0.25);
    stage->at(500, [=] {
        tweenTo(light, {.time = 500, .alpha = 0, .tag = showTag, .onEnd = [=] { light->remove(); }});
    });
    // To be read after addChest, which has deleted the old box and put the open one in its place.
    auto box = stage->box;
    double rest = box->y;
    box->y = rest - 15;
    moveInSteps(box, {{.time = 500, .y = rest - 10},
                      {.time = 50, .rotation = -5},
                      {.time = 50, .y = rest, .rotation = 0}});
    flashWhite(layer, 0.7);
}

Ref<Image> addCard(const Ref<RevealStage>& stage, int color) {
    return setImage(stage, "image/ui/gacha/anim/card" + std::to_string(color) + ".png", 0, cardY, cardScale);
}

void flipOpen(const Ref<Image>& card) {
    card->xScale = card->yScale = 0.1;
    tweenTo(card, {.time = 200, .xScale = cardScale, .tag = showTag});
    // yScale runs from 0.1 through 0 to -0.15 and back up to 0.3, which makes the card seem to
    // turn over. The steps take 1800 ms together, just until playFalseCard begins to shake it.
    moveInSteps(card, {{.time = 100, .yScale = -cardScale / 2},
                       {.time = 100, .yScale = cardScale},
                       {.time = 800, .y = cardY + 5},
                       {.time = 800, .y = cardY}});
}

// The card turns into light.
void dissolve(const Ref<RevealStage>& stage, const Ref<Image>& card) {
    card->filter = Filter::brightness(0);
    tweenTo(card, {.time = 1000, .ease = Ease::inQuad, .filter = 1, .tag = showTag});
    tweenTo(card, {.time = 1000, .delay = 200, .ease = Ease::inQuad, .alpha = 0, .tag = showTag});
    addCardLight(stage, cardY);
    // The light was added after the card and would cover it.
    card->toFront();
}

void shake(const Ref<Image>& card) {
    std::vector<Tween> steps;
    for (int i = 0; i < 3; i++) {
        steps.push_back({.time = 50, .y = cardY - 5});
        steps.push_back({.time = 50, .y = cardY});
    }
    moveInSteps(card, std::move(steps));
}

// Large pictures, made in time before they are seen.
Ref<FrameAnimation> prepareSplinters(const Ref<RevealStage>& stage, int color) {
    // With 0 ticks the animation does not start; scatter sets it going.
    auto splinters = stage->setFrameAnime(color == 3 ? "break2/Break" : "break/Break", 9, 0, 0, 0.26);
    splinters->visible = false;
    return splinters;
}

// Over the white of the flash, so that the room seems to turn gold.
void scatter(const Ref<Group>& layer, const Ref<RevealStage>& stage, const Ref<FrameAnimation>& splinters) {
    // Leaving the stage means losing its position and scale, so both are worked in by hand. With
    // the stage at y 350 and a scale of 1.8, y becomes 350 + 1.8 * (-70 + 4) = 231.2 and the scale
    // 0.26 * 1.8 = 0.468.
    layer->insert(splinters);
    splinters->x = stage->x;
    splinters->y = stage->y + stage->yScale * (cardY + 4);
    splinters->xScale *= stage->xScale;
    splinters->yScale *= stage->yScale;
    splinters->visible = true;
    splinters->fps = 2;
    splinters->loop = 1;
    transSimpleAnimationFunc(splinters);
}

Ref<Image> showTrueCard(const Ref<RevealStage>& stage, int color) {
    auto card = addCard(stage, color);
    card->filter = Filter::brightness(1);
    tweenTo(card, {.time = 300, .filter = 0, .tag = showTag});
    return card;
}

// It trembles, and breaks for a better one.
void playFalseCard(const Ref<Group>& layer, const Ref<RevealStage>& stage, RevealCard card,
                   const CardWords& words, const std::function<void()>& onEnd) {
    auto falseCard = addCard(stage, card.firstColor);
    auto splinters = prepareSplinters(stage, card.firstColor);
    flipOpen(falseCard);
    stage->at(1000, [=] { playSound(words.onFalseCard); });
    stage->at(1800, [=] {
        playSound("ui/gacha_break");  // it breaks half a second later
        shake(falseCard);
    });
    // The shaking ended at 2100, so nothing moves the false card any more when it goes. The flash
    // must come before the splinters, which are to lie over it.
    stage->at(2300, [=] {
        falseCard->remove();
        auto trueCard = showTrueCard(stage, card.color);
        flashWhite(layer, 0.9);
        scatter(layer, stage, splinters);
        stage->at(1300, [=] {
            playSound(words.onTrueCard);
            dissolve(stage, trueCard);
        });
    });
    // The true card dissolves at 2300 + 1300 = 3600; the end follows 800 ms later, as in playCard.
    stage->at(4400, onEnd);
}

void playCard(const Ref<RevealStage>& stage, int color, const std::function<void()>& onEnd) {
    auto card = addCard(stage, color);
    flipOpen(card);
    stage->at(1000, [=] { dissolve(stage, card); });
    stage->at(1800, onEnd);
}

}  // namespace

void openChest(const Ref<Group>& layer, const Ref<RevealStage>& stage, RevealCard card,
               const CardWords& words, std::function<void()> onEnd) {
    playSound("chest_open");
    rattle(stage->box);
    stage->at(700, [=] { burstOpen(layer, stage); });
    // Runs long after openChest has returned: [=] copies words, although it is a reference here.
    stage->at(1200, [=, onEnd = std::move(onEnd)] {
        card.breaks() ? playFalseCard(layer, stage, card, words, onEnd) : playCard(stage, card.color, onEnd);
    });
}

void addCardLight(const Ref<RevealStage>& stage, double atY) {
    auto light = stage->setFrameAnime("flash3/cardlight", 3, 3, atY, 0.3);
    light->alpha = 0;
    tweenTo(light, {.time = 500, .alpha = 1, .tag = showTag});
    repeatMotion(light, 40000, {.rotation = 360});
}
