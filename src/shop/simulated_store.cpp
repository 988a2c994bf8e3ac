/*
 * Plays a payment store over HTTP: each command is a JSON post to the store's address, marked with
 * a buyer id kept on the device. Transactions reach the game through the one callback given to
 * init, which has to be called before any purchase. They come from the "open" and "purchase"
 * answers by way of report, or are made up by end when the player declines or no answer comes.
 */
#include "shop/simulated_store.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/network.h"
#include "engine/random.h"
#include "engine/system.h"
#include "shell/setting.h"

namespace {

constexpr int mostTries = 4;
constexpr double silence = 5000;  // ms, until the store is asked again for what it has not told

// The id is made once and then read back, so later runs find the same purchases. An empty file
// counts as none.
std::string loadBuyer() {
    auto file = folders().documents / "storeAccount";
    if (auto known = readFile(file); known && !known->empty()) return *known;
    std::string buyer = newUuid();
    writeFile(file, buyer, true);
    return buyer;
}

Value listOf(const std::vector<std::string>& ids) {
    Value list = Value::list();
    for (const std::string& id : ids)
        list.push(id);
    return list;
}

}  // namespace

SimulatedStore::SimulatedStore() : buyer_(loadBuyer()) {}

void SimulatedStore::ask(const std::string& command, Value request, Answer onAnswer, int tries) {
    request.set("buyer", buyer_);
    send({.url = setting().storeURL + command,
          .post = true,
          .headers = {{"Content-Type", "application/json"}},
          .body = request.dump()},
         [=, this, life = life_](const WebReply& reply) {
             // The lambda holds its own share of life_, so this check works even when the store is
             // gone. It has to come before any use of `this`.
             if (life->ended()) return;
             // Only lost connections and statuses from 500 are tried again, at once and up to four
             // times in all. A 404 is passed on as an answer.
             bool isLost = reply.isError || reply.status >= 500;
             if (isLost && tries < mostTries) return ask(command, request, onAnswer, tries + 1);
             if (onAnswer) onAnswer(reply.isError ? Value() : Value::parse(reply.text));
         });
}

void SimulatedStore::init(std::function<void(const StoreTransaction&)> onTransaction) {
    onTransaction_ = std::move(onTransaction);
    hearOfPayments();
}

// Also of one whose answer was lost: until the line is back, nobody knows whether it was paid.
void SimulatedStore::hearOfPayments() {
    ask("open", Value::object(), [this](const Value& reply) {
        // Anything but an object counts as silence, and the question is put again every 5 seconds
        // until one comes.
        if (!reply.isObject()) {
            after(silence, life_, [this] { hearOfPayments(); });
            return;
        }
        isForbidden_ = reply["isForbidden"].isGiven();
        report(reply);
    });
}

void SimulatedStore::report(const Value& reply) {
    for (const Value& told : reply["transactions"].items()) {
        if (told["productIdentifier"].text("") == asked_) closeAlert(question_);  // he has paid already
        onTransaction_({.state = told["state"].text(""),
                        .productIdentifier = told["productIdentifier"].text(""),
                        .identifier = told["identifier"].text(""),
                        .receipt = told["receipt"].text(""),
                        .signature = told["signature"].text("")});
    }
}

// Such a transaction has no identifier, so finishTransaction drops it without a request.
void SimulatedStore::end(const std::string& state, const std::string& id) {
    onTransaction_({.state = state, .productIdentifier = id});
}

void SimulatedStore::loadProducts(
    std::vector<std::string> ids,
    std::function<void(std::vector<StoreProduct>, std::vector<std::string>)> onLoaded) {
    ask("products", Value::object({{"ids", listOf(ids)}}), [=, this](const Value& reply) {
        // Without an answer onLoaded is never called; the caller needs a time limit of its own.
        if (!reply.isObject()) return;
        std::vector<StoreProduct> known;
        std::vector<std::string> rejected;
        for (const Value& product : reply["known"].items())
            known.push_back({.productIdentifier = product["productIdentifier"].text(""),
                             .title = product["title"].text(""),
                             .localizedPrice = product["localizedPrice"].text(""),
                             .price = product["price"].num(0)});
        for (const Value& id : reply["rejected"].items())
            rejected.push_back(id.text(""));
        // Kept for the words of the payment question, and copied before the list is moved away
        // below.
        for (const StoreProduct& product : known)
            products_[product.productIdentifier] = product;
        onLoaded(std::move(known), std::move(rejected));
    });
}

void SimulatedStore::purchase(const std::string& id) {
    asked_ = id;
    // An id that was never loaded gets an empty entry here, and the question then shows the id in
    // place of a title.
    const StoreProduct& product = products_[id];
    std::string words = (product.title.empty() ? id : product.title) + "\n" + product.localizedPrice +
                        "\n\n模擬ストアです。\n代金はかかりません。";
    question_ = nativeAlert("お支払い", words, {"やめる", "支払う"}, [=, this, life = life_](int button) {
        if (life->ended()) return;
        // Only button 1 pays. Every other result that arrives here is a cancellation.
        button == 1 ? pay(id) : end("cancelled", id);
    });
}

bool SimulatedStore::isAsking() const { return isOpen(question_); }

// The number makes one purchase of all tries.
void SimulatedStore::pay(const std::string& id) {
    // The nonce is made here and not in ask, so all repeats of one payment carry the same one.
    ask("purchase", Value::object({{"product", id}, {"nonce", newUuid()}}), [=, this](const Value& reply) {
        if (reply.isObject()) return report(reply);
        // The failure is told first so that the game isn't kept waiting. If the payment did go
        // through, the answer to "open" can still bring it as a transaction.
        end("failed", id);
        hearOfPayments();
    });
}

void SimulatedStore::consume(std::vector<std::string> ids) {
    ask("consume", Value::object({{"ids", listOf(ids)}}));
}

void SimulatedStore::finishTransaction(const StoreTransaction& transaction) {
    if (transaction.identifier.empty()) return;
    ask("finish", Value::object({{"order", transaction.identifier}}));
}
