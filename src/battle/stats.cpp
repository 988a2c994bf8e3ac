#include "battle/fight.h"

namespace {

// A stat's name, and where its value stands before statuses change it: with the actor, if anything else may
// change it as well, or in his sheet.
struct OwnStat {
    constexpr OwnStat(std::string_view itsName, double Actor::*value) : name(itsName), ofActor(value) {}
    constexpr OwnStat(std::string_view itsName, double Fighter::*value) : name(itsName), ofSheet(value) {}

    std::string_view name;
    double Actor::*ofActor = nullptr;
    double Fighter::*ofSheet = nullptr;
};

// In the order of Stat.
constexpr OwnStat ownStats[] = {
    {"maxhp", &Fighter::maxhp},
    {"STR", &Fighter::STR},
    {"AGI", &Fighter::AGI},
    {"INT", &Fighter::INT},
    {"atk", &Actor::atk},
    {"matk", &Actor::matk},
    {"def", &Actor::def},
    {"mr", &Actor::mr},
    {"eva", &Fighter::eva},
    {"hit", &Actor::hit},
    {"passAtk", &Actor::passAtk},
    {"passMatk", &Fighter::passMatk},
    {"atkCritical", &Fighter::atkCritical},
    {"magicCritical", &Fighter::magicCritical},
    {"criticalPlus", &Actor::criticalPlus},
    {"hpAbsorption", &Fighter::hpAbsorption},
    {"hpRecover", &Fighter::hpRecover},
    {"energyRecover", &Fighter::energyRecover},
    {"energyRecoverPlus", &Fighter::energyRecoverPlus},
    {"speed", &Fighter::speed},
    {"animSpeed", &Actor::animSpeed},
    {"maxatkInterval", &Actor::maxatkInterval},
    {"maxac", &Actor::maxac},
};
static_assert(std::size(ownStats) == std::size_t(Stat::maxac) + 1);

}  // namespace

std::optional<Stat> statNamed(std::string_view name) {
    auto found = std::ranges::find(ownStats, name, &OwnStat::name);
    return found == std::end(ownStats) ? std::nullopt : std::optional(Stat(found - ownStats));
}

std::string_view nameOf(Stat stat) { return ownStats[std::size_t(stat)].name; }

double Fight::getCharaParams(const Actor& actor, Stat stat) const {
    const OwnStat& own = ownStats[std::size_t(stat)];
    double value = own.ofActor ? actor.*own.ofActor : actor.sheet.*own.ofSheet;
    for (const StatusEntry& entry : actor.abn)
        if (entry.stat == stat) value += entry.power;
    if (stat == Stat::animSpeed) return std::clamp(value, 0.5, 1.5);
    if (stat == Stat::maxatkInterval) return std::max(value, 10.0);
    if (stat != Stat::def || !checkAbn(actor, Status::defAlone)) return value;
    // Every fallen one who still lies there makes him harder.
    auto fallen = std::ranges::count_if(mainGroup, [](StageObject* object) {
        const Actor* other = asActor(object);
        return other && !other->aliveFlag;
    });
    return std::ceil(value * (1 + 0.25 * double(fallen)));
}

// The first attribute is that of his blows, the others defend.
bool Fight::checkAtb(const Actor& actor, int attribute) {
    return std::find(actor.atbs.begin() + 1, actor.atbs.end(), attribute) != actor.atbs.end();
}
