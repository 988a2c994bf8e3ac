// Two checks that keep a running client at one with the server: newer master data sends the player through
// the start again, and an account is played on one device at a time.
#pragma once

#include <functional>

// Shows a notice and returns to the logo when the server has published newer data than this device has taken.
void checkLoadFileTime();

// Compares the account's first-login stamp with this device's; `onResult` hears whether they agree. A
// difference is told before the call returns. With `rereadRow` the account is read anew first. Nothing is
// told when it can't be read, or a new stamp not be written.
void checkIdsFirst(std::function<void(bool agrees)> onResult, bool rereadRow = false);
