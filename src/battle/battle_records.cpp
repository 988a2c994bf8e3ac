/*
 * Turns loosely typed records into Fighters and back. Both readers go through readFighter, which
 * refuses a record without a few basic numbers or without readable cycles, and bounds or replaces
 * much of the rest. toBattleParams then works out speed, blow interval, recovery and starting
 * gauges from the base values, while readBattleRecord takes those same values from the record
 * itself. toBattleRecord writes through the same two tables of numbers that the readers use, so a
 * fighter written down can be read again. withWaveEntry comes a step earlier and changes only the
 * sheet.
 */
#include "battle/battle_records.h"

#include "battle/stage.h"
#include "engine/log.h"
#include "server/equip_type.h"
#include "server/master_rows.h"

namespace {

constexpr double most = 1e9;  // of anything: enough for every stage, and sums of it stay exact

// One row ties a record's key to a member of Fighter and to the lowest value it may have. The
// pointer to member lets the same row serve reading and writing.
struct Number {
    const char* name;
    double Fighter::*value;
    double least;
};

// A row added here is at once read by readFighter and written by toBattleRecord. Rows with -most
// may go below zero, the others are raised to their least.
constexpr Number numbers[] = {
    {"STR", &Fighter::STR, 0},
    {"AGI", &Fighter::AGI, 0},
    {"INT", &Fighter::INT, 0},
    {"maxhp", &Fighter::maxhp, 1},
    {"atk", &Fighter::atk, 0},
    {"matk", &Fighter::matk, 0},
    {"def", &Fighter::def, -most},
    {"mr", &Fighter::mr, -most},
    {"eva", &Fighter::eva, -most},
    {"hit", &Fighter::hit, -most},
    {"passAtk", &Fighter::passAtk, 0},
    {"passMatk", &Fighter::passMatk, 0},
    {"atkCritical", &Fighter::atkCritical, -most},
    {"magicCritical", &Fighter::magicCritical, -most},
    {"hpAbsorption", &Fighter::hpAbsorption, 0},
    {"hpRecover", &Fighter::hpRecover, 0},
    {"energyRecover", &Fighter::energyRecover, 0},
    {"ac", &Fighter::ac, 0},
    {"gold", &Fighter::gold, 0},
};

// What records say beyond sheets.
constexpr Number workedOut[] = {
    {"hp", &Fighter::hp, 0},
    {"energy", &Fighter::energy, 0},
    {"energyRecoverPlus", &Fighter::energyRecoverPlus, 0},
    {"speed", &Fighter::speed, 1},
    {"atkInterval", &Fighter::atkInterval, 10},
};

// A missing number counts as 0 and is then bounded: a maxhp of -5 becomes 1, an atk of 2e9 becomes
// 1e9.
double numberIn(const Value& record, const Number& number) {
    return std::clamp(record[number.name].num(0), number.least, most);
}

// The bounds are applied while the value is still a double, since turning a double beyond int's
// range into an int is undefined. With 1 to 9999, 1e12 gives 9999 and 2.7 gives 2.
int wholeIn(const Value& value, int otherwise, int least, int greatest) {
    return int(std::clamp(value.num(otherwise), double(least), double(greatest)));
}

// Anything but exactly "p" or "m" gives zero, which readFighter takes as a reason to keep the
// default and writeSkills as a reason to write no type.
BlowType blowType(const Value& value) {
    std::string type = value.text("");
    return type == "p" || type == "m" ? type[0] : BlowType(0);
}

// A list, or its text. What is no action counts as a blow.
std::optional<std::vector<int>> readCycle(const Value& value) {
    Value list = value.isList() ? value : Value::parse(value.text(""));
    // No list at all gives nothing, and readFighter refuses the fighter; an empty list is a valid,
    // empty cycle.
    if (!list.isList()) return {};
    std::vector<int> cycle;
    for (const Value& entry : list.items()) {
        int action = entry.whole();
        // A list of 2, 5, -1 becomes 2, 0, -1.
        cycle.push_back(action == -1 || action == 2 || action == 3 ? action : 0);
    }
    return cycle;
}

// Records count skills from 1, the array from 0: skills[0] comes from "skill1power" and its
// neighbours. A skill without a list of powers keeps all its defaults, level and type included.
void readSkills(const Value& record, Fighter& fighter) {
    for (std::size_t i = 0; i < fighter.skills.size(); i++) {
        std::string name = "skill" + std::to_string(i + 1);
        const Value& power = record[name + "power"];
        if (!power.isList()) continue;
        Fighter::Skill& skill = fighter.skills[i];
        for (std::size_t k = 0; k < skill.power.size(); k++)
            if (power[k].isGiven()) skill.power[k] = std::clamp(power[k].num(1), -most, most);
        const Value& level = record[name + "lvColor"];
        // "lvColor" wins over "lv". writeSkills writes only "lv", so a record written here comes
        // back through the second choice.
        skill.lv = wholeIn(level.isAbsent() ? record[name + "lv"] : level, 1, 0, 9999);
        skill.type = blowType(record[name + "type"]);
    }
}

void readAttributes(const Value& record, Fighter& fighter) {
    fighter.atb = wholeIn(record["atb"], 0, 0, 6);
    // "atb1" decides for all four: without it the others are ignored. With atb1 = 3 and atb3 = 5
    // alone, the result is 3, 0, 5, 0.
    if (!record["atb1"].isGiven()) return;
    fighter.atbs.emplace();
    for (int i = 0; i < 4; i++)
        (*fighter.atbs)[std::size_t(i)] = wholeIn(record["atb" + std::to_string(i + 1)], 0, 0, 6);
}

// Folders are numbers; nothing else may become a path.
std::string folderIn(const Value& value, int otherwise) {
    int folder = value.whole();
    return std::to_string(folder > 0 ? folder : otherwise);
}

// Understands both shapes: the sheet's keys come first, then those that toBattleRecord writes
// ("motionFile", "voiceFile", "equip"). It uses the fighter's number and gender, so readFighter
// has to set these before calling it.
void readEquipment(const Value& record, const Value& weapon, Fighter& fighter) {
    auto worn = [&](const char* inSheet, const char* inRecord) {
        const Value& no = record[inSheet];
        // Only an absent key falls back. An "equipWeapon" of 0 means bare hands, whatever "equip"
        // says.
        return wholeIn(no.isAbsent() ? record["equip"][inRecord] : no, 0, 0, 99999999);
    };
    Figure& figure = fighter.figure;
    const Value& motion = record["motion"];
    figure.kind.id = folderIn(motion.isAbsent() ? record["motionFile"] : motion, fighter.no);
    const Value& voice = record["voice"];
    fighter.voiceFolder = folderIn(voice.isAbsent() ? record["voiceFile"] : voice, fighter.no);
    figure.armor = worn("equipArmor", "armor");
    figure.helmet = worn("equipHelmet", "helmet");
    figure.gender = fighter.gender;

    int no = worn("equipWeapon", "weapon"), type = weapon["type"].whole();
    if (!no) return;
    figure.kind.weapon = no;
    figure.kind.weaponType = checkEquipTypeName(type);
    // The brackets keep one number from matching inside another: "[12]" isn't found in
    // "[112][120]".
    std::string owner = "[" + std::to_string(fighter.no) + "]";
    figure.kind.hasUniqueWeapon = weapon["onlyEquip"].text("").find(owner) != std::string::npos;
    fighter.weaponSkillID = wholeIn(record["weaponSkillID"], 0, 0, 99999999);
    // An ID equal to the weapon's own type is stored as 0.
    if (fighter.weaponSkillID == type) fighter.weaponSkillID = 0;
}

// The number of one of his skills from `first` on, or none.
int skillIn(const Value& value, int first) {
    int skill = value.whole();
    // A number out of range gives 0 instead of the nearest skill: 4 doesn't become 3, and with
    // `first` at 2 a 1 is refused too.
    return skill >= first && skill <= 3 ? skill : 0;
}

std::optional<Fighter> refuse(const Value& record, std::string_view fault) {
    report("fighter " + record["no"].text("without a number") + " can't fight: " + std::string(fault));
    return {};
}

std::optional<Fighter> readFighter(const Value& record, const Value& weapon) {
    // Apart from these and the two cycles, whatever is missing gets a fallback and doesn't stop
    // the fighter.
    for (const char* needed : {"no", "STR", "AGI", "INT", "maxhp", "hpRecover", "def"})
        if (!record[needed].num()) return refuse(record, std::string("no number for ") + needed);
    auto startCycle = readCycle(record["startCycle"]), loopCycle = readCycle(record["loopCycle"]);
    if (!startCycle || !loopCycle) return refuse(record, "no attack cycle");

    Fighter fighter;
    // The number is read first because masterNo, dataIndex and the folders of motion and voice
    // fall back to it.
    fighter.no = wholeIn(record["no"], 0, 1, 99999999);
    fighter.masterNo = wholeIn(record["masterNo"], fighter.no, 1, 99999999);
    fighter.dataIndex = record["dataIndex"].text(std::to_string(fighter.no));
    std::string gender = record["gender"].text("");
    if (gender == "m" || gender == "f") fighter.gender = gender[0];
    fighter.lv = wholeIn(record["lv"], 1, 1, 9999);
    fighter.color = wholeIn(record["color"], 0, 0, 9999);
    fighter.rank = wholeIn(record["rank"], 0, 0, 9999);
    for (const Number& number : numbers)
        fighter.*number.value = numberIn(record, number);
    fighter.range = std::clamp(record["range"].num(80), 10.0, 1000.0);
    // The place in lineNames is taken as the value of Line, and toBattleRecord indexes the table
    // the other way, so both must keep the same order. An unknown name becomes front.
    auto line = std::ranges::find(lineNames, record["line"].text("front"));
    fighter.line = line == std::end(lineNames) ? Line::front : Line(line - lineNames);
    fighter.startCycle = std::move(*startCycle);
    // An empty loop becomes a single blow, so that the loop always has an action. An empty start
    // is left as it is.
    fighter.loopCycle = loopCycle->empty() ? std::vector{0} : std::move(*loopCycle);
    if (BlowType type = blowType(record["attackType"])) fighter.attackType = type;
    fighter.openSkill = skillIn(record["openSkill"], 2);
    fighter.deadSkill = skillIn(record["deadSkill"], 1);
    fighter.size = record["size"].text("");
    fighter.bigUnit = record["bigUnit"].isGiven();
    fighter.resist = record["resist"].text("");
    fighter.fly = record["fly"].whole() == 1;
    for (const Value& item : record["drop"].sequence())
        if (item.whole() > 0) fighter.drop.push_back(item.whole());
    readAttributes(record, fighter);
    readSkills(record, fighter);
    readEquipment(record, weapon, fighter);
    return fighter;
}

}  // namespace

// Expects base values. A record from toBattleRecord must not pass through here, since its
// hpRecover already holds the share of STR and would get it twice.
std::optional<Fighter> toBattleParams(const Value& sheet, const Value& weapon) {
    auto fighter = readFighter(sheet, weapon);
    if (!fighter) return {};
    fighter->def = std::ceil(fighter->def);
    // An AGI of 500 gives a speed of 20.25 and an interval of 108.5. The speed stops at 25 from an
    // AGI of about 952, the interval at 50 from about 1429.
    fighter->speed = std::min(15 + 0.015 * fighter->AGI * 0.7, 25.0);
    fighter->atkInterval = std::max(140 - 0.09 * fighter->AGI * 0.7, 50.0);
    // With an STR of 100, a base of 20 becomes 35.
    fighter->hpRecover = std::floor(fighter->STR * 0.15 + fighter->hpRecover);
    fighter->energyRecoverPlus = std::floor(fighter->INT * 0.15 + fighter->STR * 0.1);
    // "hp_par" is a percentage, and without it he starts whole: 50 of a maxhp of 3000 gives 1500.
    // "en_par" is multiplied by ten, so 30 gives 300 as far as MAX_ENERGY allows, and without it
    // the gauge starts empty.
    fighter->hp = fighter->maxhp * std::clamp(sheet["hp_par"].num(100), 0.0, 100.0) / 100;
    fighter->energy = std::clamp(sheet["en_par"].num(0) * 10, 0.0, MAX_ENERGY);
    return fighter;
}

Value withWaveEntry(Value sheet, const Value& entry, int wave, int n) {
    sheet.set("no", entry["no"]);
    sheet.set("masterNo", entry["no"]);
    sheet.set("dataIndex", std::to_string(wave) + "_" + std::to_string(n));
    for (const char* given : {"drop", "gold", "size"})
        if (entry.has(given)) sheet.set(given, entry[given]);
    // A level in the sheet wins over the wave's. The three are taken together, so that colour and
    // rank don't come from another source than the level.
    if (!sheet["lv"].isGiven())
        for (const char* level : {"lv", "color", "rank"})
            sheet.set(level, entry[level]);
    // Fixed values come last and so override everything laid down above, even the number.
    for (const auto& [name, value] : entry["fix"].members())
        sheet.set(name, value);
    return sheet;
}

std::optional<Fighter> readBattleRecord(const Value& record, const Value& weapon) {
    auto fighter = readFighter(record, weapon);
    if (!fighter) return {};
    for (const Number& number : workedOut)
        if (record[number.name].num()) fighter.value().*number.value = numberIn(record, number);
    // A record without "hp" means full health, and more than maxhp is cut: 1500 of 1000 becomes
    // 1000.
    fighter->hp = std::min(record.has("hp") ? fighter->hp : fighter->maxhp, fighter->maxhp);
    fighter->energy = std::min(fighter->energy, MAX_ENERGY);
    return fighter;
}

static Value listOf(const auto& entries) {
    Value values = Value::list();
    for (auto entry : entries)
        values.push(entry);
    return values;
}

static void writeSkills(const Fighter& fighter, Value& record) {
    for (std::size_t i = 0; i < fighter.skills.size(); i++) {
        std::string name = "skill" + std::to_string(i + 1);
        const Fighter::Skill& skill = fighter.skills[i];
        record.set(name + "power", listOf(skill.power));
        record.set(name + "lv", skill.lv);
        if (skill.type) record.set(name + "type", std::string(1, skill.type));
    }
    if (fighter.openSkill) record.set("openSkill", std::to_string(fighter.openSkill));
    if (fighter.deadSkill) record.set("deadSkill", std::to_string(fighter.deadSkill));
}

// The weapon's type and whether it is unique aren't written. readEquipment takes them from the
// weapon's row, so whoever reads the record back must supply that row again.
Value toBattleRecord(const Fighter& fighter) {
    const FigureKind& kind = fighter.figure.kind;
    Value record = Value::object({{"no", fighter.no},
                                  {"masterNo", fighter.masterNo},
                                  {"dataIndex", fighter.dataIndex},
                                  {"gender", std::string(1, fighter.gender)},
                                  {"lv", fighter.lv},
                                  {"color", fighter.color},
                                  {"rank", fighter.rank},
                                  {"atb", fighter.atb},
                                  {"range", fighter.range},
                                  {"line", lineNames[int(fighter.line)]},
                                  {"attackType", std::string(1, fighter.attackType)},
                                  {"motionFile", kind.id},
                                  {"voiceFile", fighter.voiceFolder},
                                  {"weaponSkillID", fighter.weaponSkillID},
                                  {"equip", Value::object({{"weapon", kind.weapon},
                                                           {"armor", fighter.figure.armor},
                                                           {"helmet", fighter.figure.helmet}})}});
    for (const Number& number : numbers)
        record.set(number.name, fighter.*number.value);
    for (const Number& number : workedOut)
        record.set(number.name, fighter.*number.value);
    record.set("startCycle", listOf(fighter.startCycle));
    record.set("loopCycle", listOf(fighter.loopCycle));
    record.set("drop", listOf(fighter.drop));
    // Without atbs no "atb1" is written, which readAttributes takes to mean that there are none.
    for (std::size_t i = 0; i < 4 && fighter.atbs; i++)
        record.set("atb" + std::to_string(i + 1), (*fighter.atbs)[i]);
    writeSkills(fighter, record);
    for (auto [name, text] : {std::pair("size", &fighter.size), std::pair("resist", &fighter.resist)})
        if (!text->empty()) record.set(name, *text);
    if (fighter.bigUnit) record.set("bigUnit", true);
    if (fighter.fly) record.set("fly", 1);
    return record;
}
