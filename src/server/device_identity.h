// The device's identity on a server: a random text in a small file, and the only proof of an account. Whoever
// takes an account over gets a new one. That is kept on the device before the server hears of it, so that a
// lost reply loses no account. A spare copy opens the account when the small file is damaged.
#pragma once

#include <optional>
#include <string>

// Upper-case, version 4.
std::string getUUID();
// A UUID, "-" and the device's clock.
std::string newIdentity();
// The device's identity on the chosen server, made when there is none.
std::string loadIdentity();

// What makes this device the holder of an account.
struct AccountKey {
    std::string identity;
    std::string first;  // the account's first-login stamp
};
// The spare copy: what opened the account last.
std::optional<AccountKey> spareKey();
void keepSpareKey(const AccountKey& key);
// Puts the spare identity in place of the present one and tells it. Nothing when they are the same.
std::optional<std::string> takeSpareIdentity();

// False when the device can't keep it: then nothing may be sent.
bool rememberTakeover(const AccountKey& takeover);
std::optional<AccountKey> pendingTakeover();
void forgetTakeover();
// From now on the device is the one that holds the account.
void completeTakeover(const AccountKey& takeover);
