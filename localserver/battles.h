// Battles: what all battle scripts share. The server deals out enemies, drops and gold at the start and keeps
// them, so that a report is worth no more than what was really there.
#pragma once

#include "localserver/call.h"

namespace localserver {

inline constexpr double dropChance = 40;  // percent, for each enemy; a boss always leaves something
// What an enemy of that level carries, about.
inline int goldOf(int level) { return 8 + 3 * level; }

// One battle as its script describes it.
struct Battle {
    std::string mode;   // "campaign", "ordeal" ...
    std::string id;     // the `cid` of its reports
    std::string waves;  // "20001 20004 | 20501!": enemies by number, "!" marks a boss
    int level = 1;
    int rules = 0;
    std::string background;
    std::vector<int> drops;  // items that enemies may leave
    std::string music;
};

// Who comes in which wave, by numbers from "1" on.
Value wavesOf(const Battle& battle);

// The reply to a start; from now on this is the player's open battle.
Value startBattle(Call& call, const Battle& battle);
// False when the report is not about the open battle.
bool isOpenBattle(const Call& call, const std::string& mode);

// What a won battle brings: gold, items, EXP for the party, its heroes and their equipment. The EXP is half
// of what anybody of the battle's level needs for the next one, so that those behind catch up fast. The open
// battle is over. Gives the reply, to which the script adds its own members.
Value rewardBattle(Call& call, int level, const std::vector<Value>& heroes);
void closeBattle(Call& call);

// The heroes of the player's last party of that type.
std::vector<Value> partyOf(Call& call, const std::string& type);

// Enemies of a battle for its description: {"1": {no, rank, color, fix}}, each kind once.
Value describeEnemies(const std::string& waves);
Value describeDrops(const std::vector<int>& drops);
std::vector<int> numbersIn(const std::string& text);

}  // namespace localserver
