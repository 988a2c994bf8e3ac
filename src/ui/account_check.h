// Two checks that keep a running client at one with the server: newer master data sends the player through
// the start again, and an account is played on one device at a time.
#pragma once

#include <functional>

// Shows a notice and returns to the logo when the server has published newer data than this device has taken.
void checkLoadFileTime();

// False when the account needs a first-login stamp that this device has no room for.
bool canHoldAccount();
// Whether the account belongs to another device by now, as the login read it: its first-login stamp is not
// this device's. An account without a stamp gets one.
bool isAccountForeign();
// The same with the account's row read anew. Nothing is told when it can't be read, or a new stamp not be
// written.
void checkIdsFirst(std::function<void(bool agrees)> onResult);
