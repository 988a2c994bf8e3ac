// Storefront: the shop of the platform, simulated. It takes the money for packs of gems, which here is none,
// keeps the book of all payments and signs a receipt for each. The game's scripts believe nothing but this
// book.
//
// Devices post JSON to /store/products, /store/open, /store/purchase, /store/finish and /store/consume.
#pragma once

#include "localserver/server.h"
#include "localserver/world.h"

namespace localserver {

// The pack of gems that the store sells under that name; absent when there is none.
const Value& packOf(const Content& content, const std::string& product);

HttpAnswer answerStore(World& world, std::string_view command, const std::string& body);

// What the book says of a receipt.
struct Payment {
    std::string order, nonce, product;
    bool isPaid;       // the money has come, and nobody has asked for it back
    bool isTakenBack;  // somebody has
};
// Nothing for a receipt that this shop never wrote.
std::optional<Payment> findPayment(World& world, const std::string& receipt, const std::string& signature);

// A tester's order about the store; see orders.h.
Value orderStore(World& world, const Value& order);

}  // namespace localserver
