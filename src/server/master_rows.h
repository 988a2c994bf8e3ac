// Looking things up in the downloaded master data: items, heroes, the slots of equipment, and the names of
// stats and attributes.
#pragma once

#include "engine/value.h"
#include "server/local_store.h"

#include <map>
#include <string>
#include <vector>

// The item's row with `typeName` ("equip" or "item"), `weaponType` ("sword", ..., or "") and a numeric
// `price`. An unknown item gives a row that holds only the name "アイテム".
Value getITEMMASTER(int no);
// All rows that match; the row of an unknown item when there are none.
std::vector<Value> getITEMMASTER(std::vector<Fragment> conditions);

// Heroes have lower numbers, monsters this one and those above.
inline constexpr int firstMonster = 20000;
// Absent when there is no such hero or monster.
Value getHEROMASTER(int no);
// Heroes only, by number.
std::map<int, Value> getAllHEROMASTER();

// What each material slot of a piece asks for at its step of promotion; absent after the last step.
Value getEquipSlotMaster(int no, int color = 1);

// How far equipment can be levelled at the player's present level.
int getEquipLvMax();
// What the party needs in all for its next level; what is known already when no table tells.
double getNextExp();

struct StatusName {
    enum class Kind { base, main, bonus };

    std::string key, name;
    std::string miniName = "";
    Kind type = Kind::bonus;
};
const std::vector<StatusName>& getStatusName();
// Nothing for a key that is no stat.
const StatusName* getStatusName(const std::string& key);

// Fire to darkness, by their codes 1 to 6.
std::map<int, std::string> getAttributionTable();
