// The members of a party as its lobby knows them: who they are, whom they have chosen, who is ready. The host
// stands first.
#pragma once

#include "engine/value.h"

#include <string>
#include <vector>

struct LobbyMember {
    int mid = 0;               // account; 0: a free place
    int chara = 0;             // his hero; not chosen yet when below 1
    std::string standby = {};  // "ok", "ng"; "": never said
    int word = 0;              // number of the latest word that he has said of himself

    bool hasHero() const { return mid && chara > 0; }
    bool operator==(const LobbyMember&) const = default;
};
using LobbyMembers = std::vector<LobbyMember>;
constexpr std::size_t mostMembers = 5;

// A list of a message, or the same as JSON text. Whoever stands beyond the fifth place is left out.
LobbyMembers readMembers(const Value& list);
Value toValue(const LobbyMembers& members);

// Why the host can't set out yet, or what he is asked.
enum class Departure { tooFew, leaderUndecided, notReady, mustFill, askToLock, askToGo };
Departure checkDeparture(const LobbyMembers& members, int least, bool isLocked);
