// BattlePost: what a screen says when it sends the player into a fight, and what follows from the mode that
// it names: the server's script, the request that begins the fight, and the player's rights in it.
#pragma once

#include "engine/value.h"

#include <string>

// The rules of a mode, by the word in the post ("campaign", "crusade", "arena", ...).
struct BattleMode {
    std::string name, script = {};
    std::string start = {};  // the request that begins the fight; "{cid}" is a member of the post
    std::string replayScript = {};
    bool isOneWave = false;
    bool isAutoOn = false, isAutoLocked = false;
    bool stagesEnemySpecials = false, tintsEnemyHeroes = false;
    bool hasSpeed = true, hasPause = true;
    bool isRecorded = false;  // the server keeps the fight, so that both sides can watch it
    bool isPaid = true;       // with EXP and gold
};
// Nothing for a mode that nobody knows.
const BattleMode* battleMode(const std::string& name);

struct BattlePost {
    const BattleMode* mode = nullptr;
    Value post;  // as it came, for what only some modes read
    std::string cid = "1";
    std::string endScene = "mode_title";
    Value endScenePost = Value::object();
    Value helper;       // the friend who comes along, or absent
    std::string party;  // the column of the local parties that says who fights
    int demoCase = 0;
    bool isTogether = false, isHost = false;  // several players, and this one leads them

    static BattlePost of(const Value& post);
    bool isDemo() const { return mode && mode->name == "demo"; }
    bool isCampaign() const { return mode && mode->name == "campaign"; }
    // A fight against the saved party of another player.
    bool isAgainstPlayers() const;
    std::string startRequest() const;
};
