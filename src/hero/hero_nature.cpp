/*
 * Draws a hero's base stats as labelled bars and the signs of equipment types, and tells from his
 * master row which types he can use.
 */
#include "hero/hero_nature.h"

#include "shell/images.h"
#include "ui/panel_texts.h"
#include "ui/status_rect.h"
#include "ui/waiting_plate.h"

void addBaseStat(const Ref<Group>& parent, const BaseStat& stat, const Value& master, double left, double y,
                 double barWidth) {
    auto value = master[stat.column].num();
    // A column without a number draws nothing at all.
    if (!value) return;
    constexpr double labelWidth = 24;
    auto label = newText(parent, stat.label, left + labelWidth / 2, y, {.size = 10.5, .color = tone::ink});
    fitWidth(label, 2 * labelWidth);
    newStatusRect(parent, left + labelWidth + 5, y, stat.column, *value, barWidth, 10);
}

bool canUse(const Value& master, int type) {
    constexpr int firstArmor = 101;
    std::string kinds = master[type < firstArmor ? "weaponType" : "armorType"].text("");
    // The brackets keep type 1 from being found in "[10]".
    return kinds.find("[" + std::to_string(type) + "]") != std::string::npos;
}

void addTypeSign(const Ref<Group>& parent, int type, const Value& master, double x, double y, double size) {
    auto sign = setImage(parent, "image/ui/hero/ico/s_" + std::to_string(type) + ".png", x, y);
    scaleToWidth(sign, size);
    // Being unusable goes first: his special type is marked only if he can use it.
    if (!canUse(master, type)) {
        changeEffect(sign);
        sign->alpha = 0.5;
    } else if (master["spWeapon"].whole() == type) {
        fillspWeapon(sign);
    }
}
