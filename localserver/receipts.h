// Receipts: what players tell this server of their payments, a row for each, until the gems are credited.
#pragma once

#include "localserver/call.h"

namespace localserver {

// "INSERT", or "UPDATE" for one that was known; "error" when the store never wrote it. The account that it
// names may have moved to another device since he paid.
std::string saveReceipt(World& world, const Value& row);

// Of all packs that promise a first bonus, the one that the player bought first brings it, however late its
// gems come. "" while he has bought none.
std::string orderWithFirstBonus(Call& call);

// The packs that the player has paid for and not yet received, each once, with the first bonus only where it
// is due. `only` a certain pack, or -1.
std::vector<Value> takePaidPacks(Call& call, int only);

}  // namespace localserver
