// Shops: the store, the travelling merchant and the exchanges, as content/shops.json describes them. Each
// player has a stock of his own, drawn anew three times a day or for a price.
#pragma once

#include "localserver/call.h"

namespace localserver {

// The travelling merchant stays for an hour, then his shop is closed.
constexpr std::int64_t merchantStay = 3600;
bool isMerchantHere(Call& call);

// `key` is "store", "rare", "crusade", or that of a festival, "ordeal_2_1".
Value shopPage(Call& call, const std::string& key);
Value refreshShop(Call& call, const std::string& key);
Value buyFromShop(Call& call, const std::string& key);

}  // namespace localserver
