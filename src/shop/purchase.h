// A purchase for real money, from the tap on "購入" to the receipt at the server. It may outlive its window
// and its screen; what the server credits is asked for by whoever started it.
#pragma once

#include "engine/display.h"
#include "shell/deed.h"

#include <functional>

class View;

// Makes the button buy that pack. `onRecorded` comes when the server was told of the payment, under the
// overlay; it gets the purchase's deed, to hold it until the gems are there.
using HearOfPayment = std::function<void(bool isPaid, Deed deed)>;
void iapFunc(View& view, const Ref<DisplayObject>& button, int pack, HearOfPayment onRecorded);

// In builds with `iapDataCheckFlag`: tells the player of payments that the server may not know yet, sends
// them again, and has them credited. Else, and when there are none, it only calls back.
void iapDataCheck(std::function<void()> onDone);
// A line in the server's book of gems that came late; `reason` 1 is a payment that was sent again.
void diamondLog(int reason, double gems);
