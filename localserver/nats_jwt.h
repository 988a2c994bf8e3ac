// What the broker of the rooms asks to see: a JWT of NATS' decentralised authentication, which tells who
// somebody is and what he may do, signed with Ed25519. The broker trusts the operator, the operator its
// accounts, an account its users.
#pragma once

#include "engine/nats_keys.h"
#include "engine/value.h"

namespace localserver {

struct KeyPair {
    std::string key, secret;  // Ed25519, 32 bytes each
};
KeyPair keyPairOf(const std::string& secret);
KeyPair newKeyPair();

struct Signer {
    KeyKind kind;
    KeyPair keys;

    std::string name() const { return publicKeyText(kind, keys.key); }
    // For somebody of that kind; `terms` is the claim "nats": what the broker shall know of him.
    std::string jwt(KeyKind whom, const std::string& key, Value terms, std::int64_t until = 0) const;
};

// What a player may do: speak in his own name, in any room, and hear.
Value playersRights(const std::string& account);

}  // namespace localserver
