/*
 * Draws a fighter's health and energy as two thin bars on a scale of 100, or only the word for
 * being down once health is 0 or less.
 */
#include "windows/condition.h"

#include "ui/gauge.h"
#include "ui/label.h"

void addCondition(const Ref<Group>& parent, double x, double y, double width,
                  const FighterCondition& condition, bool withWords) {
    if (condition.isDown()) {
        newText(parent, "ダウン", x, y, {.size = 11, .color = white, .outline = Color{150, 20, 20}});
        return;
    }
    constexpr Color back = {30, 20, 14}, energy = {250, 150, 40};
    Color health = condition.isEnemy ? Color{255, 80, 0} : Color{120, 210, 60};
    updateGauge(makeGauge(parent, x, y, width, 4, back, health), condition.hp, 100);
    updateGauge(makeGauge(parent, x, y + 8, width, 4, back, energy), condition.energy, 100);
    if (!withWords) return;
    // The offsets 0 and 8 repeat those of the two bars, so a bar that moves must take its word
    // along.
    for (auto [word, below] : {std::pair("HP", 0.0), {"SP", 8.0}})
        newText(parent, word, x - width / 2, y + below - 2, {.size = 6, .outline = Outline::Kind::dark});
}
