// The device's identity on a server: a random text in a small file, and the only proof of an account. Whoever
// takes an account over gets a new one. That is kept on the device before the server hears of it, so that a
// lost reply loses no account.
#pragma once

#include <optional>
#include <string>

// Upper-case, version 4.
std::string getUUID();
// A UUID, "-" and the device's clock.
std::string newIdentity();
// The device's identity on the chosen server, made when there is none.
std::string loadIdentity();

struct Takeover {
    std::string identity;
    std::string first;  // the account's first-login stamp from then on
};
// False when the device can't keep it: then nothing may be sent.
bool rememberTakeover(const Takeover& takeover);
std::optional<Takeover> pendingTakeover();
void forgetTakeover();
// From now on the device is the one that holds the account.
void completeTakeover(const Takeover& takeover);
