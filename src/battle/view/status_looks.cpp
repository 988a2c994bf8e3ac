#include "battle/view/status_looks.h"

namespace {

bool has(const std::string& key, std::string_view part) { return key.find(part) != std::string::npos; }

// These stand elsewhere than in the row of icons.
bool isApart(const std::string& key) {
    for (std::string_view name : {"stop", "confusion", "invincible", "noFlinch", "NoRecovery", "evaEnergy",
                                  "magicAbsorption", "physicsAbsorption"})
        if (key == name) return true;
    return has(key, "Disabled") || has(key, "Reduction") || has(key, "continuedDamage");
}

bool isInFront(const std::string& key) {
    return has(key, "Disabled") || has(key, "Reduction") || has(key, "Only") || key == "noFlinch" ||
           has(key, "aroundFire") || has(key, "Absorption");
}

StatusLook place(const StatusEntry& entry, int d) {
    const std::string& key = entry.key;
    if (entry.type == "stun") return {.y = -96, .scale = 0.4, .ticks = 2};
    if (entry.type == "freeze") return {.y = -62.4, .scale = 0.4};
    if (entry.type == "fire") return {.y = -20, .scale = 0.8};
    if (entry.type == "crackGround") return {.isStill = true};
    if (entry.stat) return {.y = -115.2, .scale = 0.4};
    if (isInFront(key)) return {.x = 40.0 * d, .y = -48, .scale = 0.8};
    if (key == "invincible") return {.y = -48, .scale = 0.8};
    if (key == "evaEnergy" || key == "defAlone") return {.y = -48, .scale = 0.5};
    if (has(key, "fallHit")) return {.y = -144, .scale = 0.4};
    return {.y = -144, .scale = 0.32};
}

}  // namespace

StatusLook lookOf(const StatusEntry& entry, int d) {
    if (entry.sprite.empty()) return {};
    StatusLook look = place(entry, d);
    look.prefix = look.isStill ? "image/battle/crackground"
                               : "image/battle/effect/" + entry.sprite + "/" + entry.sprite;
    look.isInRow = !isApart(entry.key);
    return look;
}

std::optional<Filter> colourOf(const StatusEntry& entry) {
    if (entry.type == "stone") return Filter::duotone({0.1, 0.1, 0.1, 1}, {0.5, 0.5, 0.5, 1});
    if (entry.type == "freeze") return Filter::duotone({0.6, 0.7, 1, 1}, {1, 1, 1, 1});
    if (entry.type == "fire" || entry.type == "aroundFire") return Filter::monotone(1, 0.3, 0, 0.6);
    if (entry.type == "poison") return Filter::monotone(0, 1, 0.4, 0.4);
    return {};
}
