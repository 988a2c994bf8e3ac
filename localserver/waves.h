// Waves: who comes against the player, written as "20001 20004=50 | 20005 20501!": enemies by number, "|"
// parts two waves, "=" gives an enemy this very health, "!" marks a boss.
#pragma once

#include "localserver/world.h"

namespace localserver {

struct Enemy {
    int no = 0;
    int health = 0;  // 0: that of his level
    bool isBoss = false;
};

std::vector<std::vector<Enemy>> readWaves(const std::string& text);

inline constexpr double dropChance = 40;  // percent, for each enemy; a boss always leaves something
// What an enemy of that level carries, about.
inline int goldOf(int level) { return 8 + 3 * level; }

// {"1": {"1": {no, lv, color, rank, drop, gold}, ...}, ...}, with empty chests and an average of gold.
Value plainWaves(const std::string& text, int level);
// The same with what chance puts into purses and chests.
Value dealWaves(Draws& draws, const std::string& text, int level, const std::vector<int>& drops);

// One wave of other players' heroes, by their `no`. They carry nothing.
Value waveOfHeroes(const std::vector<Value>& heroes, int level);

// For the description of a quest: {"1": {no, rank, color, fix}}, each kind once, bosses first.
Value describeEnemies(const std::string& waves);
Value describeDrops(const std::vector<int>& drops);

}  // namespace localserver
