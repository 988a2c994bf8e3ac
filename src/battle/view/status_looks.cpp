/*
 * Turns a status entry into the pictures shown for it and the tint it gives. lookOf takes
 * position, scale and pace from place, then adds the path of the pictures; without a sprite the
 * prefix stays empty and nothing is seen. colourOf goes by the type alone, so an entry without a
 * sprite can still tint.
 */
#include "battle/view/status_looks.h"

namespace {

// The order of the tests decides: stun, freeze, fire and crackGround come before the stat icons,
// and aroundFire after them. What is left goes by the place of its kind. With d = -1, beforeHim
// lies at x = -40.
StatusLook place(const StatusEntry& entry, int d) {
    using enum StatusKind::Place;
    using enum StatusType;
    if (entry.type == stun) return {.y = -96, .scale = 0.4, .ticks = 2};
    if (entry.type == freeze) return {.y = -62.4, .scale = 0.4};
    if (entry.type == fire) return {.y = -20, .scale = 0.8};
    if (entry.type == crackGround) return {.isStill = true};
    const StatusLook beforeHim = {.x = 40.0 * d, .y = -48, .scale = 0.8};
    if (entry.stat) return {.y = -115.2, .scale = 0.4};
    if (entry.type == aroundFire) return beforeHim;
    switch (kindOf(entry.key.status).place) {
        case before:
            return beforeHim;
        case around:
            return {.y = -48, .scale = 0.8};
        case small:
            return {.y = -48, .scale = 0.5};
        case high:
            return {.y = -144, .scale = 0.4};
        case above:
            break;
    }
    return {.y = -144, .scale = 0.32};
}

}  // namespace

StatusLook lookOf(const StatusEntry& entry, int d) {
    if (entry.sprite.empty()) return {};
    StatusLook look = place(entry, d);
    look.prefix = look.isStill ? "image/battle/crackground"
                               : "image/battle/effect/" + entry.sprite + "/" + entry.sprite;
    look.isInRow = entry.stat || kindOf(entry.key.status).isInRow;
    return look;
}

std::optional<Filter> colourOf(const StatusEntry& entry) {
    using enum StatusType;
    if (entry.type == stone) return Filter::duotone({0.1, 0.1, 0.1, 1}, {0.5, 0.5, 0.5, 1});
    if (entry.type == freeze) return Filter::duotone({0.6, 0.7, 1, 1}, {1, 1, 1, 1});
    if (entry.type == fire || entry.type == aroundFire) return Filter::monotone(1, 0.3, 0, 0.6);
    if (entry.type == poison) return Filter::monotone(0, 1, 0.4, 0.4);
    return {};
}
