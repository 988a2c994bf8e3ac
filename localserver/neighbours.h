// Neighbours: players of the server's own making, so that nobody is alone. content/players.csv has one a row,
// with party and gear; they are friends, helpers and opponents like everybody else. What they own is made
// when somebody first looks at it and lies in memory.
#pragma once

#include "localserver/player.h"
#include "localserver/world.h"

namespace localserver {

inline constexpr int firstNeighbour = 900001;  // account number
inline bool isNeighbour(int player) { return player >= firstNeighbour; }

// Where this player's record and possessions lie.
Database& homeOf(World& world, int player);

// Whoever has that number, a neighbour or not.
std::optional<Player> findPlayer(World& world, int id);
// Seconds since he last played.
std::int64_t awayFor(World& world, const Player& player);

// The neighbours whose level is nearest to this one, nearest first.
std::vector<int> neighboursNear(const Content& content, int level, std::size_t most);

}  // namespace localserver
