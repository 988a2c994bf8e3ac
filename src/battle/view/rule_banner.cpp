/*
 * Looks up the words for a rule and, if there are any, lets a bar unfold and the words glide over
 * it; both remove themselves at the end of their last tween, so the caller keeps nothing.
 */
#include "battle/view/rule_banner.h"

#include "engine/device.h"
#include "shell/images.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"

namespace {

constexpr double middle = 85, height = 30;
constexpr double afterWaveName = 1000;  // which crosses the same place

std::string wordsOf(int rule) {
    if (rule >= 1 && rule <= 23) return getTextData(80013 + rule);
    // Players shall find out about the others by themselves.
    if (!device().simulator) return {};
    // Rule 201 gives text 80037 and rule 206 gives 80042; 207 has none and so shows no banner.
    if (rule >= 201 && rule <= 206) return getTextData(80037 + rule - 201);
    return rule == 208 ? getTextData(80043) : "";
}

}  // namespace

void showRuleBanner(const Ref<Group>& layer, int rule, const BattleTime& time) {
    std::string words = wordsOf(rule);
    if (words.empty()) return;
    auto bar = setImage(layer, "image/battle/bar.png", screenWidth / 2, middle);
    bar->xScale = screenWidth / bar->width();
    bar->yScale = 0.01;
    bar->alpha = 0;
    time.tr(bar, {.time = 500, .delay = afterWaveName, .yScale = height / bar->height(), .alpha = 1});
    time.tr(bar, {.time = 500, .delay = afterWaveName + 2500, .alpha = 0, .onEnd = [bar] { bar->remove(); }});

    auto text = newText(layer, words, 110, middle, {.size = 15, .color = Color{150, 215, 235}});
    text->alpha = 0;
    // The words come at 1500, when the bar is fully open, and are gone at 3500, when it begins to
    // fade.
    double shown = afterWaveName + 500;
    time.tr(text, {.time = 250, .delay = shown, .ease = Ease::outCirc, .x = screenWidth / 2, .alpha = 1});
    time.tr(text, {.time = 250,
                   .delay = shown + 1750,
                   .ease = Ease::inCirc,
                   .x = screenWidth / 2 + 50,
                   .alpha = 0,
                   .onEnd = [text] { text->remove(); }});
}
