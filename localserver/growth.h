// Growth: party levels, stamina, and the rewards that a player gets for whatever he does.
#pragma once

#include "localserver/call.h"

namespace localserver {

// A point comes every six minutes. Every command finds the stamina of its own moment. True when one has come
// since the player was saved.
bool recoverStamina(Call& call);
// False, and nothing taken, when there is too little.
bool spendStamina(Call& call, int points);

// A new level brings some stamina, too. The level-up record of several replies; absent when the party's level
// stayed the same.
Value addPartyExp(Call& call, int exp);

// EXP for a hero or a piece of equipment, up to the party's cap.
void addLevels(Call& call, Value& row, int exp);
// The same for a piece, which is saved.
Value addProficiency(Call& call, Value equip, int exp);

// What `t` in a reward may be.
inline constexpr std::array rewardKinds = {"exp", "stamina", "money", "gem", "gemfree", "item", "equip"};
// Gives {t, no, qty} at once. The answer is the reward as it was given: with the new row of an "equip", with
// the record of a level-up.
Value give(Call& call, const Value& reward);
// An item or a piece of equipment by its number.
Value giveItem(Call& call, int no, int qty);

// Puts the reward into the present box instead, with a line that says what it is for.
void sendPresent(World& world, int player, const Value& reward, const std::string& text);

}  // namespace localserver
