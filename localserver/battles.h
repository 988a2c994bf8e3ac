// Battles: what all battle scripts share. The server deals out enemies, drops and gold at the start and keeps
// them with the player, so that a report is worth no more than what was really there, and is paid once.
#pragma once

#include "localserver/call.h"

namespace localserver {

// One battle as its script describes it.
struct Battle {
    std::string mode;  // "campaign", "ordeal" ..., as the client calls it
    std::string id;    // the `cid` of its reports
    int stamina = 0;
    std::string waves = {};  // waves.h
    int level = 1;
    int rules = 0;
    std::string background = "forest";
    std::string music = {};  // the client's own choice
    std::vector<int> drops = {};
    std::string guest = {};  // "10003-30401-0-0": a hero who fights along, with his gear
};

// The reply to a start; from now on this is the player's open battle.
Value startBattle(Call& call, const Battle& battle);
// The same against enemies that stand in no content, other players' heroes for example.
Value startBattle(Call& call, const Battle& battle, const Value& waves);

// Whether the report can be true. It must be about the open battle, fit the time that has passed, and name
// only enemies and chests that were there, and heroes who can have fought. `idName` is the pair that names
// the battle.
bool isCredible(const Call& call, const std::string& mode, const char* idName = "cid");

// What a won battle brings: gold, items, EXP for the party, its heroes and their equipment. The EXP is half
// of what anybody of the battle's level needs for the next one, so that those behind catch up fast. The open
// battle is over. Gives the reply, to which the script adds its own members.
Value rewardBattle(Call& call);
// Over without a reward.
void closeBattle(Call& call);
// An open battle, or a stage, whose rule lets nobody win.
bool isMeantToBeLost(const Value& battle);
// A battle that is meant to be lost has ended. False when the open battle is none.
bool isLostForStory(Call& call, const std::string& mode);

// The heroes of a player's last party of that type, else of his last party at all.
std::vector<Value> partyOf(const Player& player, const Own& own, const std::string& type);

std::vector<int> numbersIn(const std::string& text);

}  // namespace localserver
