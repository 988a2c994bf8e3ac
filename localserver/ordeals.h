// Ordeals: the special quests of content/ordeals.csv, each with its difficulties in ordealStages.csv. Some
// open on one day of the week, some are a festival for a week, some need a key, some a boss whom the player
// has met.
#pragma once

#include "localserver/battles.h"

namespace localserver {

// The client names a quest by two numbers: 203 is type 2, number 3. 0 when they name none.
inline int ordealNo(int type, int no) {
    return type > 0 && type < 10 && no > 0 && no < 100 ? type * 100 + no : 0;
}
inline int typeOf(const Value& quest) { return quest["no"].whole() / 100; }
inline int numberOf(const Value& quest) { return quest["no"].whole() % 100; }

// One of its difficulties, from 1 on; absent when it has no such.
const Value& ordealStage(const Content& content, int quest, int difficulty);

bool isOrdealOpen(Call& call, const Value& quest);
// Seconds until an open quest ends, or until a closed one opens; 0 when time doesn't change that.
std::int64_t ordealTime(Call& call, const Value& quest);

// The quest as a row of the client's lists.
Value describeOrdeal(Call& call, const Value& quest);

// Points of a festival, to be spent in its shop.
int ordealPoints(const Player& player, int quest);
void addOrdealPoints(Player& player, int quest, int points);

// Where a special quest leaves this item: {name, cate, open, messe}.
std::vector<Value> ordealsWith(Call& call, int item);

}  // namespace localserver
