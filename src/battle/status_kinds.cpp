#include "battle/status_kinds.h"

namespace {

using enum StatusKind::Nature;
using enum StatusKind::Place;

constexpr bool apart = false;  // not in the row
constexpr bool ofMind = true;

constexpr StatusKind kinds[] = {
    {"launch", ""},
    {"stop", "", above, apart, harms},
    {"confusion", "=", above, apart, harms, ofMind},
    {"physicsIntercept", "=", above, true, harms, ofMind},
    {"magicIntercept", "=", above, true, harms, ofMind},
    {"skillIntercept", "=", above, true, harms, ofMind},
    {"NoRecovery", "", above, apart, harms},
    {"continuedDamagehpHeal", "", above, apart, helps},
    {"continuedDamagearoundFire", "=", before, apart, harms},
    {"continuedDamage", "", above, apart, harms},
    {"fallHit_", "=", high, true, harms},

    {"invincible", "=", around, apart},
    {"noFlinch", "=", before, apart},
    {"evaEnergy", "=", small, apart},
    {"defAlone", "=", small},
    {"attackAddM", ""},
    {"atbKiller_", "="},

    {"physicsAbsorption", "=", before, apart},
    {"magicAbsorption", "=", before, apart},
    {"physicsDisabled", "=", before, apart},
    {"magicDisabled", "=", before, apart},
    {"atbDisabled_", "magicDisabled", before, apart},
    {"atbReduction_", "magicDisabled", before, apart},
    {"atbOnly_", ""},
    {"lineDisabled_", "shield", before, apart},
    {"lineReduction_", "shield", before, apart},
    {"maleDisabled", ""},
    {"maleReduction", ""},
    {"femaleDisabled", ""},
    {"femaleReduction", ""},
    {"continueDisabled", ""},
};

}  // namespace

const StatusKind* findStatusKind(std::string_view key) {
    for (const StatusKind& kind : kinds) {
        bool isFamily = kind.key.ends_with('_') || kind.key == "continuedDamage";
        if (isFamily ? key.starts_with(kind.key) : key == kind.key) return &kind;
    }
    return nullptr;
}

const StatusKind& statusKind(std::string_view key) {
    static constexpr StatusKind unknown = {"", "="};
    const StatusKind* kind = findStatusKind(key);
    return kind ? *kind : unknown;
}

StatusKind::Nature natureOf(const StatusEntry& entry) {
    if (!entry.stat) return statusKind(entry.key).nature;
    bool isMore = entry.power >= 0;
    return isMore == (entry.stat == Stat::maxatkInterval) ? harms : helps;  // longer pauses harm
}
