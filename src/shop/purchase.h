// A purchase for real money, from the tap on "購入" to the receipt at the server. It may outlive its window
// and its screen; what the server credits is asked for by whoever started it.
#pragma once

#include "engine/display.h"

#include <functional>

class View;

// Makes the button buy that pack. `onRecorded` comes when the server has heard of the payment. No other deed
// begins from the tap until a message has told why not, or until whoever was called ends this one.
void iapFunc(View& view, const Ref<DisplayObject>& button, int pack,
             std::function<void(bool isPaid)> onRecorded);
void endPurchase();

// In builds with `iapDataCheckFlag`: tells the player of payments that the server may not know yet, sends
// them again, and has them credited. Else, and when there are none, it only calls back.
void iapDataCheck(std::function<void()> onDone);
// A line in the server's book of gems that came late; `reason` 1 is a payment that was sent again.
void diamondLog(int reason, double gems);
