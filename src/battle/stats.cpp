#include "battle/fight.h"

static constexpr std::pair<std::string_view, Stat> statNames[] = {
    {"maxhp", Stat::maxhp},
    {"STR", Stat::STR},
    {"AGI", Stat::AGI},
    {"INT", Stat::INT},
    {"atk", Stat::atk},
    {"matk", Stat::matk},
    {"def", Stat::def},
    {"mr", Stat::mr},
    {"eva", Stat::eva},
    {"hit", Stat::hit},
    {"passAtk", Stat::passAtk},
    {"passMatk", Stat::passMatk},
    {"atkCritical", Stat::atkCritical},
    {"magicCritical", Stat::magicCritical},
    {"criticalPlus", Stat::criticalPlus},
    {"hpAbsorption", Stat::hpAbsorption},
    {"hpRecover", Stat::hpRecover},
    {"energyRecover", Stat::energyRecover},
    {"energyRecoverPlus", Stat::energyRecoverPlus},
    {"speed", Stat::speed},
    {"animSpeed", Stat::animSpeed},
    {"maxatkInterval", Stat::maxatkInterval},
    {"maxac", Stat::maxac},
};

std::optional<Stat> statNamed(std::string_view name) {
    for (auto [known, stat] : statNames)
        if (known == name) return stat;
    return {};
}

static double ownValue(const Actor& actor, Stat stat) {
    const Fighter& sheet = actor.sheet;
    switch (stat) {
        case Stat::maxhp:
            return sheet.maxhp;
        case Stat::STR:
            return sheet.STR;
        case Stat::AGI:
            return sheet.AGI;
        case Stat::INT:
            return sheet.INT;
        case Stat::atk:
            return actor.atk;
        case Stat::matk:
            return actor.matk;
        case Stat::def:
            return actor.def;
        case Stat::mr:
            return actor.mr;
        case Stat::eva:
            return sheet.eva;
        case Stat::hit:
            return actor.hit;
        case Stat::passAtk:
            return actor.passAtk;
        case Stat::passMatk:
            return sheet.passMatk;
        case Stat::atkCritical:
            return sheet.atkCritical;
        case Stat::magicCritical:
            return sheet.magicCritical;
        case Stat::criticalPlus:
            return 0;
        case Stat::hpAbsorption:
            return sheet.hpAbsorption;
        case Stat::hpRecover:
            return sheet.hpRecover;
        case Stat::energyRecover:
            return sheet.energyRecover;
        case Stat::energyRecoverPlus:
            return sheet.energyRecoverPlus;
        case Stat::speed:
            return sheet.speed;
        case Stat::animSpeed:
            return 1;
        case Stat::maxatkInterval:
            return actor.maxatkInterval;
        case Stat::maxac:
            return actor.maxac;
    }
    return 0;
}

double Fight::getCharaParams(const Actor& actor, Stat stat) const {
    double value = ownValue(actor, stat);
    for (const StatusEntry& entry : actor.abn)
        if (entry.stat == stat) value += entry.power;
    if (stat == Stat::animSpeed) return std::clamp(value, 0.5, 1.5);
    if (stat == Stat::maxatkInterval) return std::max(value, 10.0);
    if (stat != Stat::def || !checkAbn(actor, "defAlone")) return value;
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
