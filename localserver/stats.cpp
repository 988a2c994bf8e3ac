/*
 * Computes strength in layers, each reading what the one before left in a Value. workOutEquip()
 * turns the item, level, stars, colour, promoted gains and slotted materials into the stats of one
 * piece. heroSheet() adds such pieces to what ownStats() gives the bare hero, so they must be
 * worked out before he wears them. monsterSheet() goes another way and scales one row of base
 * values by level, colour and rank. promoteEquip() and workOutEquip() change the piece they are
 * given; nothing else is kept between calls. The functions at the end look levels up in tables.
 */
#include "localserver/stats.h"

#include "localserver/form.h"
#include "localserver/masters.h"
#include "localserver/own.h"

#include <cmath>

namespace localserver {

namespace {

const std::vector<std::string> weaponMaterials = {"atk", "matk", "STR", "AGI", "INT"};
const std::vector<std::string> armourMaterials = {"maxhp", "def", "mr", "ac", "hpRecover"};
const std::vector<std::string> accessoryMaterials = {"maxhp", "STR", "AGI", "INT", "hpRecover"};

// Proficiency, evolution and promotion multiply what the item gives.
double growthOf(const Value& equip) {
    // The three factors multiply one another and are 1 for a new piece. Level 11, two stars and
    // colour 3 give 1.5 * 1.3 * 1.24 = 2.418.
    return (1 + 0.05 * (equip["lv"].whole(1) - 1)) * (1 + 0.15 * equip["star"].whole()) *
           (1 + 0.12 * (equip["color"].whole(1) - 1));
}

// These stay as the item has them: a faster or luckier blade grows in force only.
bool isSteady(const std::string& stat) {
    return stat == "eva" || stat == "acBreak" || stat == "atkCritical" || stat == "magicCritical" ||
           stat == "hpAbsorption" || stat == "energyRecover" || stat == "attribute";
}

// Straight growth with a part that grows faster, 1 at level 1.
double levelled(int level, double straight, double bent) {
    // Level 11 with 0.085 and 0.0008 has 10 steps: 1 + 0.85 + 0.08 = 1.93. Levels below 1 count as
    // 1.
    double steps = std::max(0, level - 1);
    return 1 + straight * steps + bent * steps * steps;
}

// The values of a skill at its level: "10/5" and a growth of "6/0.5" a level. The second and third skill
// begin where the levels of the one before end.
Value skillPower(const Value& skill, const std::string& slot, int level) {
    Value powers = Value::list();
    std::vector<std::string> base = split(skill[slot + "def"].text(""), '/');
    std::vector<std::string> growth = split(skill[slot + "growth"].text(""), '/');
    // Values and growths go in pairs, so the shorter list sets the length, and a part that is no
    // number counts as 0. With the figures above, level 3 gives 10 + 6 * 2 = 22 and 5 + 0.5 * 2 =
    // 6.
    for (std::size_t i = 0; i < base.size() && i < growth.size(); i++)
        powers.push(parseNumber(base[i]).value_or(0) + parseNumber(growth[i]).value_or(0) * (level - 1));
    return powers;
}

// A skill that only this weapon has stands in a row of its own, which has the others from the weapon's set.
Value skillsOf(const Content& content, int weapon) {
    const Value& item = content.item(weapon);
    int unique = item["skillUID"].whole();
    return skillRow(content, unique ? unique : item["skillID"].whole());
}

// Writes the weapon's learned skills into the sheet and replaces its loopCycle. A hero without a
// weapon never gets here and keeps the plain cycle from heroSheet().
void addSkills(const Content& content, const Value& weapon, Value& sheet) {
    Value skill = skillsOf(content, weapon["no"].whole());
    // Skill 1 adds nothing to the cycle. With the second it is 0 0 2 0, with the second and third
    // 0 0 2 0 0 3.
    Value cycle = Value::list({0, 0});
    for (int i = 1; i <= 3; i++) {
        std::string slot = "skill" + std::to_string(i);
        int learned = weapon[slot + "lv"].whole();
        if (!learned || skill[slot + "type"].text("").empty()) continue;
        // Level 1 of the second skill is 21 on the scale of skillPower(), level 1 of the third is
        // 41.
        sheet.set(slot + "power", skillPower(skill, slot, learned + levelsOfSkill * (i - 1)));
        // Below this level a status always takes hold of the other.
        sheet.set(slot + "lvColor", learned);
        sheet.set(slot + "type", skill[slot + "type"]);
        if (i == 2) cycle.push(2).push(0);
        if (i == 3) cycle.push(0).push(3);
    }
    sheet.set("loopCycle", cycle);
    // Here the number of the shared set is sent, even when the powers came from the weapon's own
    // row.
    sheet.set("weaponSkillID", content.item(weapon["no"].whole())["skillID"].whole());
}

// What he is by his level and rank, with nothing on.
std::map<std::string, double> ownStats(const Value& hero, const Value& master) {
    // Level 1 is no step, so the first part of each sum is what he starts with. A health of 10
    // gives 200 + 100 at level 1 and 10 * (6 + 7) = 130 more at level 11, together 430 maxhp.
    int steps = hero["lv"].whole(1) - 1;
    double health = master["defHP"].num(0), force = master["defSTR"].num(0), speed = master["defAGI"].num(0),
           mind = master["defINT"].num(0), luck = master["defLUC"].num(0);
    std::map<std::string, double> stats = {
        {"maxhp", 200 + 10 * health + steps * (6 + 0.7 * health)},
        {"STR", 3 * force + steps * force * 0.15},
        {"AGI", 150 + 8 * speed + steps * 2},
        {"INT", 3 * mind + steps * mind * 0.15},
        {"atk", 4 + 0.5 * force + steps * force * 0.08},
        {"matk", 4 + 0.5 * mind + steps * mind * 0.08},
        {"def", 2 + 0.1 * health + steps * 0.3},
        {"mr", 2 + 0.1 * mind + steps * 0.3},
        {"eva", 2 + 0.1 * speed},
        {"ac", 5 + 0.1 * force},
        {"atkCritical", 20 + 0.3 * luck},
        {"magicCritical", 20 + 0.3 * luck},
        {"hpRecover", master["defHPR"].num(0)},
        {"energyRecover", 80 + master["defSPR"].num(0)},
    };
    constexpr double percentOfRank = 5;
    // Five percent for each rank above the first: at rank 3 those 430 become 473. Stats outside
    // this list, such as AGI, don't depend on the rank.
    for (const char* stat : {"maxhp", "STR", "INT", "atk", "matk", "def", "mr"})
        stats[stat] *= 1 + percentOfRank * 0.01 * (hero["rank"].whole(1) - 1);
    return stats;
}

}  // namespace

std::vector<std::string> materialStats(int item) {
    // Slots 2 and 3, armour and helmet, share one list. promoteEquip() and workOutEquip() both
    // choose by it, so a material counts for the same stats in its slot and after promotion.
    int slot = slotOf(item);
    return slot == 1 ? weaponMaterials : slot == 4 ? accessoryMaterials : armourMaterials;
}

int materialStat(const Value& material, const std::string& stat, int level) {
    int value = material[stat].whole();
    // The gain of one level is rounded up before it is multiplied, so even a small value grows by
    // 1 a level. 15 gains 2 a level and is 21 at level 3; 0 stays 0.
    return value + level * int(std::ceil(value * (improvementPercent * 0.01)));
}

// `skill` must be 1 to 3, as it picks the start from skillStarts. The second skill starts at 10:
// level 9 gives 0, level 10 gives 1, and from level 29 on it stays at 20.
int skillCap(const Content& content, const Value& equip, int skill) {
    Value set = skillsOf(content, equip["no"].whole());
    if (set["skill" + std::to_string(skill) + "type"].text("").empty()) return 0;
    int above = equip["lv"].whole() - skillStarts[std::size_t(skill - 1)] + 1;
    return std::clamp(above, 0, levelsOfSkill);
}

void promoteEquip(const Content& content, Value& equip) {
    for (const std::string& stat : materialStats(equip["no"].whole())) {
        // Starts from the gains of earlier promotions, which therefore add up. The slots must be
        // read for all stats before the loop below empties them.
        int gained = equip["add_" + stat].whole();
        for (int slot = 1; slot <= 6; slot++)
            gained += materialStat(content.item(equip[slotName(slot) + "no"].whole()), stat,
                                   equip[slotName(slot) + "lv"].whole());
        equip.set("add_" + stat, gained);
    }
    for (int slot = 1; slot <= 6; slot++)
        for (const char* part : {"no", "lv", "exp"})
            equip.set(slotName(slot) + part, 0);
    // The new colour raises growthOf(), but the stats of the piece are still the old ones:
    // workOutEquip() has to follow.
    equip.set("color", equip["color"].whole() + 1);
}

// Starts from the item each time and not from the stats already in the piece, so calling it again
// without a change gives the same result.
void workOutEquip(const Content& content, Value& equip) {
    const Value& item = content.item(equip["no"].whole());
    std::vector<std::string> raised = materialStats(equip["no"].whole());
    double growth = growthOf(equip);
    for (std::string stat : equipStats) {
        // Growth applies to the item's own value only. An atk of 100 with a growth of 1.5 and 30
        // from promotions is 180, not 195. Materials still in their slots are added below in the
        // same way, without growth.
        double value = item[stat].num(0) * (isSteady(stat) ? 1 : growth) + equip["add_" + stat].num(0);
        if (std::find(raised.begin(), raised.end(), stat) != raised.end()) {
            for (int i = 1; i <= 6; i++) {
                const Value& material = content.item(equip[slotName(i) + "no"].whole());
                value += materialStat(material, stat, equip[slotName(i) + "lv"].whole());
            }
        }
        equip.set(stat, std::round(value));
    }
    // Must come after the loop, as powerOf() reads the stats just written.
    equip.set("power", powerOf(equip));
}

int powerOf(const Value& stats) {
    // Missing stats count as 0, and the fraction is cut off at the end. An atk of 100 and a maxhp
    // of 500 alone make 100 + 100 = 200. Critical hits, evasion and accuracy don't count.
    double power = stats["atk"].num(0) + stats["matk"].num(0) +
                   2 * (stats["def"].num(0) + stats["mr"].num(0)) + stats["maxhp"].num(0) / 5 +
                   (stats["STR"].num(0) + stats["AGI"].num(0) + stats["INT"].num(0)) / 4 +
                   stats["hpRecover"].num(0) + stats["energyRecover"].num(0) / 2;
    return int(power);
}

// Expects pieces that went through workOutEquip(), each with a slot from 1 to 4, since the slot
// picks its place in `places`.
Value heroSheet(const Content& content, const Value& hero, const std::vector<Value>& worn) {
    int no = hero["no"].whole();
    const Value& master = content.table("masters/heroMasters")[no];
    Value sheet = Value::object({{"no", no},
                                 {"gender", master["gender"]},
                                 {"lv", hero["lv"]},
                                 {"color", 1},
                                 {"rank", hero["rank"]},
                                 {"atb", master["atb"]},
                                 {"range", 80},
                                 {"line", "middle"},
                                 {"startCycle", Value::list({0})},
                                 {"loopCycle", Value::list({0})},
                                 {"motion", no},
                                 {"voice", no},
                                 {"openSkill", ""},
                                 {"deadSkill", ""},
                                 {"luck", master["defLUC"].num(0)}});
    std::map<std::string, double> stats = ownStats(hero, master);
    constexpr std::array places = {"equipWeapon", "equipArmor", "equipHelmet", "equipAcce"};
    // Empty places are sent as 0. The weapon's number is also read back from the sheet further
    // down.
    for (const char* place : places)
        sheet.set(place, 0);
    for (const Value& piece : worn) {
        std::string place = places[std::size_t(slotOf(piece["no"].whole()) - 1)];
        sheet.set(place, piece["no"]);
        sheet.set(place + "Data", piece);
        // The number without its last four digits is the kind: 40003 is of kind 4 and a favourite
        // of a hero whose spWeapon is 4.
        bool isFavourite = master["spWeapon"].whole() == piece["no"].whole() / 10000;
        for (std::string stat : equipStats) {
            bool isForce = stat == "atk" || stat == "matk";
            // A favourite gives a tenth more atk and matk, cut to whole numbers: 55 becomes 60.
            // Stats that ownStats() doesn't know, such as acBreak, start at 0 in the map.
            stats[stat] += std::floor(piece[stat].num(0) * (isFavourite && isForce ? 1.1 : 1));
        }
        if (place == places[0]) addSkills(content, piece, sheet);
    }
    // Runs over all names, so a stat that nobody raised is sent as 0. The attribute is no sum: it
    // goes out as atb1, from the weapon alone.
    for (std::string stat : equipStats)
        if (stat != "attribute") sheet.set(stat, std::round(stats[stat]));
    const Value& weapon = content.item(sheet["equipWeapon"].whole());
    if (weapon["attribute"].whole()) sheet.set("atb1", weapon["attribute"]);
    if (!weapon["attackType"].text("").empty()) sheet.set("attackType", weapon["attackType"]);
    sheet.set("hit", weapon["hit"].whole());
    return sheet;
}

Value monsterSheet(const Content& content, int no, int level, int color, int rank) {
    const Value& base = content.table("monsters")[no];
    const Value& master = content.table("masters/heroMasters")[no];
    if (base.isAbsent()) return {};
    // Colour and rank add a tenth each for every step above 1, and the steps are summed, not
    // multiplied: colour 3 and rank 2 make 1.3. A 0 counts as 1.
    double special = 1 + 0.1 * (std::max(1, color) - 1) + 0.1 * (std::max(1, rank) - 1);
    // Health, force and guard carry level, colour and rank together. STR, AGI, INT, ac and acBreak
    // below follow the level only.
    double health = levelled(level, 0.13, 0.0012) * special, force = levelled(level, 0.085, 0.0008) * special,
           guard = levelled(level, 0.09, 0.0006) * special;
    auto scaled = [&](const char* stat, double factor) { return std::round(base[stat].num(0) * factor); };
    // The row lists its actions with spaces between them, "0 0 1"; without any the cycle is a
    // single 0.
    Value cycle = Value::list();
    for (const std::string& action : split(base["cycle"].text("0"), ' '))
        cycle.push(wholeNumber(action));
    Value sheet = Value::object({{"no", no},
                                 {"gender", master["gender"]},
                                 {"lv", level},
                                 {"color", color},
                                 {"rank", rank},
                                 {"atb", master["atb"]},
                                 {"attackType", master["attackType"]},
                                 {"STR", 20 + 2 * level},
                                 {"AGI", base["AGI"].whole() + 2 * level},
                                 {"INT", 20 + 2 * level},
                                 {"maxhp", scaled("maxhp", health)},
                                 {"atk", scaled("atk", force)},
                                 {"matk", scaled("matk", force)},
                                 {"def", scaled("def", guard)},
                                 {"mr", scaled("mr", guard)},
                                 {"eva", 2},
                                 {"ac", 6 + level / 5},
                                 {"acBreak", 3 + level / 6},
                                 {"atkCritical", 20},
                                 {"magicCritical", 20},
                                 {"hpRecover", 0},
                                 {"energyRecover", 60},
                                 {"hpAbsorption", 0},
                                 {"passAtk", 0},
                                 {"passMatk", 0},
                                 {"range", base["range"]},
                                 {"line", base["line"]},
                                 {"startCycle", Value::list({0})},
                                 {"loopCycle", cycle},
                                 {"equipWeapon", 0},
                                 {"equipArmor", 0},
                                 {"equipHelmet", 0},
                                 {"equipAcce", 0},
                                 {"openSkill", ""},
                                 {"deadSkill", ""}});
    // Skill power comes from `force` and not from the row's atk, so monsters of equal level,
    // colour and rank have equal skills. At level 1 with colour and rank 1 it is 16.
    double power = std::round(10 + 6 * force);
    for (std::string slot : {"skill1", "skill2", "skill3"}) {
        if (base[slot].text("").empty()) continue;
        sheet.set(slot + "type", base[slot]);
        sheet.set(slot + "power", Value::list({power, 20, 20, 20}));
        // Whole thirds of the level, at least 1: level 10 gives 3.
        sheet.set(slot + "lvColor", std::max(1, level / 3));
    }
    if (std::string size = base["size"].text(""); !size.empty()) sheet.set("size", size);
    if (no >= firstBoss) sheet.set("bigUnit", true);
    return sheet;
}

int partyExp(const Content& content, int level) {
    return content.table("csv/lvexptable")[level]["exp"].whole();
}

int victoryExp(const Content& content, int level) {
    // The 8.0 keeps the fraction: level 4 needs 2.5 victories, so 100 EXP bring 40 each. At the
    // top, where partyExp() is 0, this is 0 as well.
    double victories = 2 + level / 8.0;
    return int(partyExp(content, level) / victories);
}

int proficiencyExp(const Content& content, int level) {
    return content.table("csv/heroexptable")[level]["exp"].whole();
}

int proficiencyCap(const Content& content, int partyLevel) {
    // Falls back to 10 when the table has no number for the level, as staminaMax() falls back to
    // 60; partyExp() and staminaRefill() have no such fallback.
    return content.table("csv/lvexptable")[partyLevel]["unitlv"].whole(10);
}

int staminaMax(const Content& content, int partyLevel) {
    return content.table("csv/lvexptable")[partyLevel]["stamina"].whole(60);
}

int staminaRefill(const Content& content, int partyLevel) {
    return content.table("csv/lvexptable")[partyLevel]["refill"].whole();
}

}  // namespace localserver
