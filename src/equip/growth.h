// What the server changes when a piece of equipment grows, taken over into the tables of this device.
#pragma once

#include "engine/value.h"

// A count moves by the difference that the reply names.
void keepCount(int no, const Value& before, const Value& after);
// {"24010001": {"bqty": 3, "aqty": 2}}
void keepCounts(const Value& byNumber);
// The piece's new row. A hero who wears it has become stronger with it: his table comes anew.
void keepPiece(const Value& row);
// Refused for want of gold or gems: what the windows show is true all the same.
bool isShortOfMoney(const Value& reply);
