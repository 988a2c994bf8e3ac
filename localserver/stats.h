// Stats: how strong a piece of equipment, a hero or a monster is. Every number of the fight starts here.
#pragma once

#include "localserver/content.h"

#include <array>

namespace localserver {

// The stats of a piece, under the names of its columns.
inline constexpr std::array equipStats = {"STR",           "AGI",       "INT",           "maxhp",
                                          "atk",           "matk",      "def",           "mr",
                                          "eva",           "ac",        "acBreak",       "atkCritical",
                                          "magicCritical", "hpRecover", "energyRecover", "hpAbsorption",
                                          "passAtk",       "passMatk",  "attribute"};

// Fills the stats and the power of a piece from its item, level, evolutions, promotions and materials.
void workOutEquip(const Content& content, Value& equip);
// The stats that the materials in a piece's slots raise.
std::vector<std::string> materialStats(int item);
// What one material gives to a stat at its level of improvement, in percent a level.
inline constexpr int improvementPercent = 10;
int materialStat(const Value& material, const std::string& stat, int level);

// Each of a weapon's three skills has so many levels. One can be learned from some proficiency on, and then
// rises with it.
inline constexpr int levelsOfSkill = 20;
inline constexpr std::array skillStarts = {1, 10, 20};
// The highest level that a piece's skill can have now, 0 while it can't be learned.
int skillCap(const Content& content, const Value& equip, int skill);

// The six materials in a piece's slots become a part of it, and the slots wait for the next six.
void promoteEquip(const Content& content, Value& equip);

// Whoever has a number from here on is no hero.
inline constexpr int firstMonster = 20000, firstBoss = 20500;

// The parameter sheet of a hero with what he wears, as heropage.php sends it.
Value heroSheet(const Content& content, const Value& hero, const std::vector<Value>& worn);
// The sheet of a monster; level, colour and rank make it stronger.
Value monsterSheet(const Content& content, int no, int level, int color, int rank);
int powerOf(const Value& stats);

// Levels: EXP from a level to the next, 0 at the top.
int partyExp(const Content& content, int level);
// What a victory over enemies of that level brings the party: its first levels take two victories each, those
// around 24 five, around 40 seven.
int victoryExp(const Content& content, int level);
int proficiencyExp(const Content& content, int level);
// The highest proficiency of equipment at a party level.
int proficiencyCap(const Content& content, int partyLevel);
int staminaMax(const Content& content, int partyLevel);
int staminaRefill(const Content& content, int partyLevel);  // what this level brings when it is reached

}  // namespace localserver
