// What the code of an equipment type means, in the three words that screens need.
#pragma once

#include <string>

enum class EquipWord {
    key,   // names motions and data of a weapon: "sword"; "" for everything but weapons
    name,  // on buttons and labels: "剣"
    slot,  // where it is worn: "weapon", "armor", "helmet", "amulet"
};

// "" for a code that is no equipment.
std::string checkEquipTypeName(int type, EquipWord word = EquipWord::key);
