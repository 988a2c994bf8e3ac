// Accounts: which device holds which account. The device's identity is the only proof of an account.
#pragma once

#include "localserver/world.h"

namespace localserver {

// The account of a device, 0 when it has none.
int accountOf(World& world, const std::string& device);

// The rows of table `ids` as the client may read and write them. Reading gives absent when nothing matches or
// the row is somebody else's.
Value readAccount(World& world, const std::string& device, const Value& condition);
// "INSERT", "UPDATE", or "error".
std::string writeAccount(World& world, const std::string& device, const Value& key, const Value& values);

// The pair with which the player takes his account to another device. The code is made on first use.
std::string transferCode(World& world, int account);
void renewTransferCode(World& world, int account);
void setTransferPassword(World& world, int account, const std::string& password);

}  // namespace localserver
