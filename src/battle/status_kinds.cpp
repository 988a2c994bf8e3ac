/*
 * Turns the names that scripts and tables use into statuses and back, and tells for a status how
 * it is shown and whether it helps or harms. The tables are indexed by the values of their enums,
 * so a lookup by value is a plain array access and the order of the rows is part of their meaning.
 * Names of families are put together from a beginning in the table and a member, and taken apart
 * the same way.
 */
#include "battle/status_kinds.h"

#include <algorithm>
#include <span>

namespace {

using enum StatusKind::Nature;
using enum StatusKind::Place;

constexpr bool apart = false;  // not in the row
constexpr bool ofMind = true;

// In the order of Status.
constexpr StatusKind kinds[] = {
    {Status::knockBack, "knockBack", ""},
    {Status::buff, "buff", ""},
    {Status::stop, "stop", "", above, apart, harms},
    {Status::continuedDamage, "continuedDamage", "", above, apart, harms},
    {Status::launch, "launch", ""},

    {Status::confusion, "confusion", "=", above, apart, harms, ofMind},
    {Status::physicsIntercept, "physicsIntercept", "=", above, true, harms, ofMind},
    {Status::magicIntercept, "magicIntercept", "=", above, true, harms, ofMind},
    {Status::skillIntercept, "skillIntercept", "=", above, true, harms, ofMind},
    {Status::NoRecovery, "NoRecovery", "", above, apart, harms},
    {Status::fallHit, "fallHit_", "=", high, true, harms},

    {Status::invincible, "invincible", "=", around, apart},
    {Status::noFlinch, "noFlinch", "=", before, apart},
    {Status::evaEnergy, "evaEnergy", "=", small, apart},
    {Status::defAlone, "defAlone", "=", small},
    {Status::attackAddM, "attackAddM", ""},
    {Status::atbKiller, "atbKiller_", "="},

    {Status::physicsAbsorption, "physicsAbsorption", "=", before, apart},
    {Status::magicAbsorption, "magicAbsorption", "=", before, apart},
    {Status::physicsDisabled, "physicsDisabled", "=", before, apart},
    {Status::magicDisabled, "magicDisabled", "=", before, apart},
    {Status::atbDisabled, "atbDisabled_", "magicDisabled", before, apart},
    {Status::atbReduction, "atbReduction_", "magicDisabled", before, apart},
    {Status::atbOnly, "atbOnly_", ""},
    {Status::lineDisabled, "lineDisabled_", "shield", before, apart},
    {Status::lineReduction, "lineReduction_", "shield", before, apart},
    {Status::maleDisabled, "maleDisabled", ""},
    {Status::maleReduction, "maleReduction", ""},
    {Status::femaleDisabled, "femaleDisabled", ""},
    {Status::femaleReduction, "femaleReduction", ""},
    {Status::continueDisabled, "continueDisabled", ""},
};

constexpr bool isEachInItsPlace() {
    for (std::size_t i = 0; i < std::size(kinds); i++)
        if (std::size_t(kinds[i].status) != i) return false;
    // The loop finds rows that are out of order; this finds rows missing at the end. It names the
    // last status, so whoever appends one behind continueDisabled must name the new one here.
    return std::size(kinds) == std::size_t(Status::continueDisabled) + 1;
}
static_assert(isEachInItsPlace());

// In the order of StatusType.
constexpr std::string_view typeNames[] = {
    "",           "stun",   "freeze",     "crackGround", "stone",       "poison",       "fire",
    "aroundFire", "hpHeal", "hpDecrease", "hpDecreaseB", "hpDecreaseC", "hpDecrease209"};
// This compares the count alone. The order has to be kept by hand, since a name doesn't say which
// value it belongs to: "poison" must stay at index 5, the value of StatusType::poison.
static_assert(std::size(typeNames) == std::size_t(StatusType::hpDecrease209) + 1);

// noMember has one entry rather than none, because statusNamed tries a status once for each member
// and would otherwise never find one outside the families.
constexpr std::string_view noMember[] = {""}, attributes[] = {"1", "2", "3", "4", "5", "6"},
                           genders[] = {"f", "m"};

std::span<const std::string_view> membersOf(Status status) {
    switch (status) {
        case Status::atbKiller:
        case Status::atbDisabled:
        case Status::atbReduction:
        case Status::atbOnly:
            return attributes;
        case Status::lineDisabled:
        case Status::lineReduction:
            return lineNames;
        case Status::fallHit:
            return genders;
        default:
            return noMember;
    }
}

}  // namespace

std::optional<StatusType> statusTypeNamed(std::string_view name) {
    auto found = std::ranges::find(typeNames, name);
    return found == std::end(typeNames) ? std::nullopt : std::optional(StatusType(found - typeNames));
}

std::string_view nameOf(StatusType type) { return typeNames[std::size_t(type)]; }

// The search begins at launch, so the four statuses before it, which need more than a time, are
// not found by name. "atbKiller_3" matches the beginning "atbKiller_" and then the member "3". The
// key takes its member from the table, not from the caller's text, which may be gone before the
// key is.
std::optional<StatusKey> statusNamed(std::string_view name) {
    for (const StatusKind& kind : std::span(kinds).subspan(std::size_t(Status::launch))) {
        // A matching beginning is not enough: the rest must equal a member, or the search goes on.
        if (!name.starts_with(kind.name)) continue;
        for (std::string_view member : membersOf(kind.status))
            if (name.substr(kind.name.size()) == member) return StatusKey(kind.status, member);
    }
    return {};
}

std::string nameOf(const StatusKey& name) {
    return std::string(kindOf(name.status).name).append(name.member);
}

std::string nameOf(const StatusEntry& entry) {
    return entry.stat ? std::string(nameOf(*entry.stat)) + (entry.power < 0 ? "minus" : "plus")
                      : nameOf(entry.key);
}

const StatusKind& kindOf(Status status) { return kinds[std::size_t(status)]; }

StatusKind::Nature natureOf(const StatusEntry& entry) {
    // Asked before the kind, because healing kept under continuedDamage would otherwise count as
    // harm.
    if (entry.type == StatusType::hpHeal) return helps;
    if (!entry.stat) return kindOf(entry.key.status).nature;
    bool isMore = entry.power >= 0;
    // Attack raised by 50 gives true == false, so it helps; lowered by 50 it gives false == false
    // and harms. For maxatkInterval the two change places. A power of 0 counts as more.
    return isMore == (entry.stat == Stat::maxatkInterval) ? harms : helps;  // longer pauses harm
}
