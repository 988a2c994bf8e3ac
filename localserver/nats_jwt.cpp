#include "localserver/nats_jwt.h"

#include "engine/broker_line.h"
#include "engine/encoding.h"
#include "engine/random.h"

#include <openssl/evp.h>

namespace localserver {

namespace {

unsigned char* bytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

using SigningKey = std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)>;
SigningKey signingKey(std::string secret) {
    return {EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, bytesOf(secret), secret.size()),
            EVP_PKEY_free};
}

std::string signatureOf(std::string text, const std::string& secret) {
    std::string signature(64, '\0');
    std::size_t length = signature.size();
    SigningKey key = signingKey(secret);
    std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> hand(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    bool isSigned = EVP_DigestSignInit(hand.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
                    EVP_DigestSign(hand.get(), bytesOf(signature), &length, bytesOf(text), text.size()) == 1;
    if (!isSigned) throw std::runtime_error("a JWT for the rooms can't be signed");
    return signature;
}

const char* wordFor(KeyKind kind) {
    return kind == KeyKind::natsOperator ? "operator" : kind == KeyKind::account ? "account" : "user";
}

Value allowing(Value subjects) { return Value::object({{"allow", std::move(subjects)}}); }

}  // namespace

KeyPair keyPairOf(const std::string& secret) {
    std::string key(32, '\0');
    std::size_t length = key.size();
    if (EVP_PKEY_get_raw_public_key(signingKey(secret).get(), bytesOf(key), &length) != 1)
        throw std::runtime_error("no key could be made for the rooms");
    return {key, secret};
}

KeyPair newKeyPair() { return keyPairOf(secureBytes(32)); }

std::string Signer::jwt(KeyKind whom, const std::string& key, Value terms, std::int64_t until) const {
    terms.set("type", wordFor(whom));
    terms.set("version", 2);
    constexpr int difference = 60;  // seconds; a ticket of the future would be refused
    Value claim = Value::object({{"jti", toHex(secureBytes(16))},
                                 {"iat", std::int64_t(std::time(nullptr)) - difference},
                                 {"iss", name()},
                                 {"name", wordFor(whom)},
                                 {"sub", publicKeyText(whom, key)},
                                 {"nats", std::move(terms)}});
    if (until) claim.set("exp", until);
    std::string text = toBase64Url(R"({"typ":"JWT","alg":"ed25519-nkey"})") + "." + toBase64Url(claim.dump());
    return text + "." + toBase64Url(signatureOf(text, keys.secret));
}

Value playersRights(const std::string& account) {
    std::string consumers = "$JS.API.CONSUMER.", stream = broker::stream;
    Value says = Value::list({"say.*." + account, "ask." + account, consumers + "CREATE." + stream,
                              consumers + "DELETE." + stream + ".*", "$JS.FC.>"});
    return Value::object({{"pub", allowing(says)},
                          {"sub", allowing(Value::list({"_INBOX." + account + ".>"}))},
                          {"subs", -1},
                          {"data", -1},
                          {"payload", -1}});
}

}  // namespace localserver
