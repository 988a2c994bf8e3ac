// Receipts: what the player has paid the platform's store and the game's server may not know yet. Each
// payment is written to the device before the store may forget it, and leaves when the server has said that
// it stands in its book. So it is credited, whatever breaks on the way; the server credits each only once.
#pragma once

#include "engine/store.h"

#include <functional>
#include <vector>

// Before the store is asked: who buys, so that a late report still finds his account.
void noteBuyer(const std::string& product);
// False when it could not be written.
bool keepReceipt(const StoreTransaction& transaction);

// To the server; `onSent` comes whatever becomes of it.
void sendReceipt(const StoreTransaction& transaction, std::function<void()> onSent = {});
// All that wait for an account of the present server. `onSent` comes after the last answer.
void sendReceipts(std::function<void()> onSent = {});
// The same in builds with `iapDataCheckFlag`, where the player is told of them; else none. See
// `iapDataCheck`.
std::vector<StoreTransaction> pendingReceipts();
