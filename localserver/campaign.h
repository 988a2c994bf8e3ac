// Campaign: how far a player has come on the map. Stages open one after another; when the last one of a
// chapter is cleared, the next chapter and the hard stages open.
#pragma once

#include "localserver/battles.h"

namespace localserver {

// A single stage is a node of its own on the map and can be won once a day.
enum StageType { normalStage = 0, hardStage = 1, singleStage = -1, subQuest = -2 };

inline constexpr int skipTicket = 29010001;  // the item that spares the player a fight

// Stars earned, 0 when not cleared. A cleared sub quest has -1.
int starsOf(const Player& player, int stage);
bool isCleared(const Player& player, int stage);
bool isOpen(const Content& content, const Player& player, const Value& stage);
// Nothing more to do there: a single stage of today, or a story that was meant to be lost.
bool isSpent(Call& call, const Value& stage);
// Keeps the best stars; true the first time. A fight belongs to the day on which it has begun, else to today.
bool clearStage(Call& call, const Value& stage, int stars, std::optional<std::int64_t> begun = {});

Battle stageBattle(const Content& content, const Value& stage);

// The stages of a map node, in their order.
std::vector<Value> stagesAt(const Content& content, int node);
// The latest chapter that the player may enter.
int lastChapter(const Content& content, const Player& player);

}  // namespace localserver
