// RoomTickets: what the broker of the rooms asks to see: who somebody is, signed by somebody it trusts, and
// what he may do. The broker trusts the company, the company its accounts, an account its users.
#pragma once

#include "engine/broker_keys.h"
#include "engine/value.h"

namespace localserver {

struct KeyPair {
    std::string key, secret;  // 32 bytes each
};
KeyPair keyPairOf(const std::string& secret);
KeyPair newKeyPair();

struct Signer {
    KeyKind kind;
    KeyPair keys;

    std::string name() const { return publicKeyText(kind, keys.key); }
    // A ticket for somebody of that kind; `terms` is what the broker shall know of him.
    std::string ticket(KeyKind whom, const std::string& key, Value terms, std::int64_t until = 0) const;
};

// What a player may do: speak in his own name, in any room, and hear.
Value playersRights(const std::string& account);

}  // namespace localserver
