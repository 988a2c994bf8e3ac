// Keys as the broker of the rooms (nats-server) writes them, "nkeys": a prefix byte for the kind of key, an
// Ed25519 key and its CRC-16, in Base32.
#pragma once

#include <string>
#include <string_view>

// The operator vouches for accounts, an account for its users.
enum class KeyKind { natsOperator, account, user };

// "UAB...": tells who somebody is.
std::string publicKeyText(KeyKind kind, std::string_view bytes);
// "SUAB...": signs for him.
std::string seedText(KeyKind kind, std::string_view bytes);
