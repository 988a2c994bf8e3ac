// What the player hears when he can't pay.
#pragma once

#include "engine/value.h"

class View;

// "ジェイルが足りません。購入しますか？", and the way to the gem shop.
void offerGems(View& view);
// The server has refused a price in gems: the balance was another than the one shown, which is fetched anew.
void refuseForGems(View& view, const Value& reply);
