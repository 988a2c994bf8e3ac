/*
 * Plays the store for the device: it lists packs, sells them and signs receipts. answerStore()
 * sends each command to its function; purchases live as rows of the payments table, which
 * findPayment() later reads to judge a receipt. A row is told to the device by open() until it is
 * both finished and consumed. orderStore() fills world.storeOrders, which makes coming answers go
 * wrong on purpose: "next" and "after" serve one purchase, "products" and "forbidden" stay until
 * they are changed.
 */
#include "localserver/storefront.h"

#include "engine/encoding.h"
#include "localserver/call.h"

#include <openssl/hmac.h>

namespace localserver {

namespace {

// What became of a purchase, in the store's own numbers.
enum State { paid = 0, takenBack = 1, unpaid = 2 };

// HMAC-SHA256 over the exact bytes of the receipt, as hex. The device has to return the text as it
// got it: the same JSON with other spacing has another signature. transaction() and findPayment()
// must use the same key.
std::string signatureOf(World& world, const std::string& receipt) {
    std::string key = world.secret("STORE_KEY", [&] { return world.draws.code(32); });
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    HMAC(EVP_sha256(), key.data(), int(key.size()), reinterpret_cast<const unsigned char*>(receipt.data()),
         receipt.size(), bytes, &length);
    return toHex({reinterpret_cast<const char*>(bytes), length});
}

// `state` is the word the device hears; the receipt has the number from the row. They can differ:
// an unpaid purchase is announced as "purchased", and its receipt says 2.
Value transaction(World& world, const Value& payment, const std::string& state = "purchased") {
    std::string receipt = Value::object({{"orderId", payment["id"]},
                                         {"nonce", payment["nonce"]},
                                         {"productId", payment["product"]},
                                         {"purchaseState", payment["state"]}})
                              .dump();
    return Value::object({{"state", state},
                          {"productIdentifier", payment["product"]},
                          {"identifier", payment["id"]},
                          {"receipt", receipt},
                          {"signature", signatureOf(world, receipt)}});
}

Value products(World& world, const Value& asked) {
    std::string mood = world.storeOrders["products"].text("");
    Value known = Value::list(), rejected = Value::list();
    for (const Value& id : asked["ids"].items()) {
        const Value& pack = packOf(world.content, id.text(""));
        // An unknown product gets the empty pack from packOf(), has no price and is rejected like
        // one that costs 0.
        if (mood == "rejected" || !pack["price"].num()) {
            rejected.push(id);
            continue;
        }
        known.push(Value::object({{"productIdentifier", id},
                                  {"title", pack["name"]},
                                  {"price", pack["price"]},
                                  {"localizedPrice", "￥" + pack["price"].text("")}}));
    }
    if (mood == "silent") return {};
    return Value::object({{"known", known}, {"rejected", rejected}});
}

// What the device hasn't taken yet: it hears of it at each start.
Value open(World& world, const Value& asked) {
    Value list = Value::list();
    for (const Value& payment :
         world.state->rows("SELECT * FROM payments WHERE buyer = ? AND (finished = 0 OR consumed = 0)",
                           {asked["buyer"].text("")}))
        list.push(transaction(world, payment));
    return Value::object({{"transactions", list}, {"isForbidden", world.storeOrders["forbidden"].isGiven()}});
}

// Absent when the book could not be written: then nothing is paid.
Value pay(World& world, const std::string& buyer, const std::string& nonce, const std::string& product,
          State state) {
    // Counts the rows to number the next one: after four payments comes VLM-5. This holds as long
    // as no row is deleted.
    int number = world.state->row("SELECT count(*) AS n FROM payments")["n"].whole() + 1;
    world.state->run("INSERT INTO payments (id, buyer, nonce, product, state) VALUES (?, ?, ?, ?, ?)",
                     {"VLM-" + std::to_string(number), buyer, nonce, product, int(state)});
    // Read back by nonce, which shows whether the row was really written. The nonce must be new;
    // purchase() looks for it first.
    return world.state->row("SELECT * FROM payments WHERE nonce = ?", {nonce});
}

// An end without a sale: no identifier, receipt or signature, and no row behind it.
Value ended(const std::string& state, const std::string& product) {
    return Value::object(
        {{"transactions", Value::list({Value::object({{"state", state}, {"productIdentifier", product}})})}});
}

// One of each pack at a time, and of some only one for ever. What was taken back counts no more.
bool maySell(World& world, const std::string& buyer, const std::string& product, const Value& pack) {
    // Looks for a payment that stands in the way. For an ordinary pack that is one not yet
    // consumed, for a pack with once = 1 any that wasn't taken back. An unpaid one blocks the pack
    // too.
    return world.state
        ->row(R"(SELECT 1 FROM payments WHERE buyer = ? AND product = ?
                 AND state <> ? AND (consumed = 0 OR ? = 1))",
              {buyer, product, int(takenBack), pack["once"]})
        .isAbsent();
}

// The same nonce again is the same purchase, whose answer was lost.
Value purchase(World& world, const Value& asked) {
    std::string buyer = asked["buyer"].text(""), product = asked["product"].text(""),
                nonce = asked["nonce"].text("");
    const Value& pack = packOf(world.content, product);
    if (buyer.empty() || nonce.empty() || pack.isAbsent()) return ended("failed", product);
    // Comes before "next" is read, so a repeated question neither uses up an order nor meets
    // maySell(), which its own first payment could fail.
    if (Value known = world.state->row("SELECT * FROM payments WHERE nonce = ?", {nonce}); !known.isAbsent())
        return Value::object({{"transactions", Value::list({transaction(world, known)})}});
    std::string outcome = world.storeOrders["next"].text("purchased");
    // Used up here, even if the purchase fails further down.
    world.storeOrders.remove("next");
    if (outcome == "cancelled" || outcome == "failed") return ended(outcome, product);
    if (!maySell(world, buyer, product, pack)) return ended("failed", product);

    bool isTakenBack = outcome == "revoked" || outcome == "refunded";
    State state = isTakenBack ? takenBack : outcome == "unpaid" ? unpaid : paid;
    Value payment = pay(world, buyer, nonce, product, state);
    if (payment.isAbsent()) return ended("failed", product);
    Value bought = transaction(world, payment, isTakenBack ? outcome : "purchased");
    Value told = Value::list();
    // Adds a second sale of the first pack that nobody asked for and tells it first. Its nonce
    // gets a "+" to keep the two rows apart.
    if (outcome == "another") {
        std::string other = world.content.page("gemshop")["packs"][0]["pid"].text("");
        if (Value second = pay(world, buyer, nonce + "+", other, paid); !second.isAbsent())
            told.push(transaction(world, second));
    }
    // With "silent" the row exists but the answer is empty; the device learns of it from open() or
    // by asking again with the same nonce. "twice" lists one and the same payment two times.
    if (outcome != "silent") told.push(bought);
    if (outcome == "twice") told.push(bought);
    return Value::object({{"transactions", told}});
}

Value finish(World& world, const Value& asked) {
    // The buyer is part of the condition, so an order number of somebody else changes nothing.
    world.state->run("UPDATE payments SET finished = 1 WHERE buyer = ? AND id = ?",
                     {asked["buyer"].text(""), asked["order"].text("")});
    return Value::object();
}

Value consume(World& world, const Value& asked) {
    // Goes by product, not by order: it marks all payments of this buyer for it. After that
    // maySell() allows the pack again, unless it is sold only once.
    for (const Value& id : asked["ids"].items())
        world.state->run("UPDATE payments SET consumed = 1 WHERE buyer = ? AND product = ?",
                         {asked["buyer"].text(""), id.text("")});
    return Value::object();
}

}  // namespace

const Value& packOf(const Content& content, const std::string& product) {
    // Static, because a reference is returned and must outlive the call.
    static const Value none;
    for (const Value& pack : content.page("gemshop")["packs"].items()) {
        // A pack answers to its pid and to any product with this ending; for id 5 it begins with
        // ".01005".
        std::string onAmazon = ".0" + std::to_string(1000 + pack["id"].whole()) + ".tamutest";
        if (pack["pid"].text("") == product || product.ends_with(onAmazon)) return pack;
    }
    return none;
}

HttpAnswer answerStore(World& world, std::string_view command, const std::string& body) {
    static const std::map<std::string_view, Value (*)(World&, const Value&)> commands = {
        {"products", products}, {"open", open},       {"purchase", purchase},
        {"finish", finish},     {"consume", consume},
    };
    auto found = commands.find(command);
    if (found == commands.end()) return {.status = 404, .body = "no such command"};
    HttpAnswer answer;
    // Only a purchase takes the delay, so other commands that come in between don't use it up.
    if (command == "purchase") {
        answer.delay = world.storeOrders["after"].whole();
        world.storeOrders.remove("after");
    }
    answer.body = found->second(world, Value::parse(body)).dump();
    return answer;
}

std::optional<Payment> findPayment(World& world, const std::string& receipt, const std::string& signature) {
    // Checked before the receipt is parsed. After that only the order number is taken from it;
    // nonce, product and state come from the row, so an old receipt shows what the payment is now.
    if (signature != signatureOf(world, receipt)) return std::nullopt;
    std::string order = Value::parse(receipt)["orderId"].text("");
    Value payment = world.state->row("SELECT * FROM payments WHERE id = ?", {order});
    if (payment.isAbsent()) return std::nullopt;
    int state = payment["state"].whole();
    // Both flags are false for a purchase that is still unpaid.
    return Payment{order, payment["nonce"].text(""), payment["product"].text(""), state == paid,
                   state == takenBack};
}

Value orderStore(World& world, const Value& order) {
    // Names missing from the order keep what they were set to before.
    for (const char* name : {"next", "after", "products", "forbidden"})
        if (order.has(name)) world.storeOrders.set(name, order[name]);
    // Settles the waiting payments of all buyers at once. Their receipts were signed with the old
    // state, but findPayment() reads the new one.
    if (order["pay"].isGiven())
        world.state->run("UPDATE payments SET state = ? WHERE state = ?", {int(paid), int(unpaid)});
    return ok();
}

}  // namespace localserver
