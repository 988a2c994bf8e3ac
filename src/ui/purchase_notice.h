// Around the purchase of gems: the list of packs, the transactions that the server has not recorded yet, and
// the question to minors.
#pragma once

#include "engine/value.h"

#include <functional>

// Fills `game.IAP_DATA` if it is empty, then calls back. Each entry gets `addQty`, 0 at first.
void getIapData(std::function<void()> onDone);

// Keeps a store transaction on the device until the server has recorded it. In builds without
// `iapDataCheckFlag` nothing is kept.
Value loadIapData();  // by the store's identifier
void saveIapData(const Value& transaction);
void deleteIapData(const Value& transaction);

// Asks whether a minor's parents agree, unless the player wanted to see this no more.
void iapFirstCheck(int notice = 1, std::function<void()> onRefusal = {});
