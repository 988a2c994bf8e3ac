/*
 * Keeps payments in a JSON file on the device until the server has them. `noteBuyer` writes
 * account and server under the product, `keepReceipt` copies that note into the payment's entry,
 * and `sendReceipt` makes a row of the payment and forgets it after INSERT or UPDATE. Each step
 * opens its own Book, so the file is what they share: a change counts only after `save`, and two
 * Books with changes must not overlap. A second copy goes through `saveIapData`, for builds where
 * the player is told.
 */
#include "shop/receipts.h"

#include "engine/files.h"
#include "engine/log.h"
#include "engine/system.h"
#include "server/remote_table.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/text_helpers.h"
#include "shop/products.h"
#include "ui/purchase_notice.h"

namespace {

// {"buyers": {product: {mid, server}}, "paid": {identifier: transaction with mid and server}}
class Book {
public:
    Book() : file_(folders().documents / "receipts") {
        std::string text = readFile(file_).value_or("");
        all_ = Value::parse(text);
        // No file, or an empty one, gives an empty book without a word. Other text that isn't an
        // object is copied aside first, because the next `save` overwrites the file.
        if (all_.isObject()) return;
        all_ = Value::object();
        if (text.empty()) return;
        report("damaged list of receipts, kept as receipts_damaged");
        writeFile(folders().documents / "receipts_damaged", text, true);
    }

    Value& buyers() { return all_.member("buyers"); }
    Value& paid() { return all_.member("paid"); }
    bool save() const { return writeFile(file_, all_.dump(), true); }

private:
    std::filesystem::path file_;
    Value all_;
};

// `readTransaction` is the counterpart, and a new field has to go into both. The state isn't
// written, as only payments are kept; reading sets "purchased".
Value written(const StoreTransaction& transaction) {
    return Value::object({{"productIdentifier", transaction.productIdentifier},
                          {"identifier", transaction.identifier},
                          {"receipt", transaction.receipt},
                          {"signature", transaction.signature}});
}

StoreTransaction readTransaction(const Value& entry) {
    return {.state = "purchased",
            .productIdentifier = entry["productIdentifier"].text(""),
            .identifier = entry["identifier"].text(""),
            .receipt = entry["receipt"].text(""),
            .signature = entry["signature"].text("")};
}

// The account that has paid, which may live on another device by now. A payment without a note belongs to
// whoever comes first; 0 when nobody has come, or when it was made on another server.
int payerOf(const Value& entry) {
    int noted = entry["mid"].whole();
    if (!noted) return game.AID;
    // An entry with mid 12 and server 3 gives 12 on server 3 and 0 on server 4. An unset server
    // number counts as 0, just as `noteBuyer` writes it.
    return entry["server"].whole() == game.SERVER_NO.value_or(0) ? noted : 0;
}

void forget(const StoreTransaction& transaction) {
    Book book;
    // Both copies must go, the book's and the one from `saveIapData`, or the payment would be sent
    // again.
    book.paid().remove(transaction.identifier);
    book.save();
    deleteIapData(written(transaction));
}

// The row as the server's book has it; each edition has a form of its own. A payment for a pack that the game
// doesn't know is told as such: it brings no gems, but somebody can look into it.
Value rowOf(const StoreTransaction& transaction) {
    const std::string& edition = setting().deviceCase;
    int pack = packOf(transaction.productIdentifier);
    std::string order = transaction.identifier, receipt = transaction.receipt, proof = transaction.signature;
    if (isAmazonStore()) {
        proof = written(transaction).dump();
    } else if (edition == "Google" || edition == "vude") {
        // The order's number is read from the receipt as the store wrote it, before any character
        // is replaced, and falls back to the transaction's identifier. A product that isn't in the
        // list is looked up by "nonce" instead.
        order = Value::parse(receipt)[pack ? "orderId" : "nonce"].text(order);
        if (pack) std::ranges::replace(receipt, '_', '*');
    }
    // The payer comes from the book, so the entry must still be there: `forget` may run only after
    // the answer.
    Value row = Value::object({{"mid", payerOf(Book().paid()[transaction.identifier])},
                               {"pid", order},
                               {"inappid", pack},
                               {"case", pack ? 1 : -1},
                               {"data", escape(receipt)},
                               {"sig", escape(proof)},
                               {"state", 10},
                               {"created", game.TimeMaster}});
    if (pack) row.set("opid", transaction.productIdentifier);
    return row;
}

std::vector<StoreTransaction> unsent(const Value& entries, bool isOnlyMine = false) {
    std::vector<StoreTransaction> all;
    // Payer 0 is left out, so payments made on another server wait until that one is in use.
    for (const auto& [identifier, entry] : entries.members())
        if (int payer = payerOf(entry); payer && (!isOnlyMine || payer == game.AID))
            all.push_back(readTransaction(entry));
    return all;
}

void tellUnknown() {
    game.ALERT = nativeAlert(
        "お知らせ", "お支払いいただいた商品を確認できませんでした。\nサポートまでお問い合わせください。",
        {"OK"});
}

}  // namespace

void noteBuyer(const std::string& product) {
    Book book;
    // There is one note for each product, so a later buyer of the same product replaces the
    // earlier one.
    book.buyers().set(product, Value::object({{"mid", game.AID}, {"server", game.SERVER_NO.value_or(0)}}));
    book.save();
}

bool keepReceipt(const StoreTransaction& transaction) {
    Book book;
    Value entry = written(transaction);
    // Copies mid and server into the entry, so that a later note for the product can't change who
    // paid this time. Without a note the entry has neither, and `payerOf` takes the present
    // account.
    const Value buyer = book.buyers()[transaction.productIdentifier];
    for (const auto& [name, value] : buyer.members())
        entry.set(name, value);
    book.paid().set(transaction.identifier, entry);
    saveIapData(entry);
    return book.save();
}

void sendReceipt(const StoreTransaction& transaction, std::function<void()> onSent) {
    saveDB(
        "products", Value::object({{"id", ""}}), rowOf(transaction),
        [=](const ReplyEvent& event) {
            // UPDATE counts too, so a receipt that the server already had is also forgotten. After
            // any other response it stays in the book for the next `sendReceipts`.
            if (event.response == "INSERT" || event.response == "UPDATE") {
                forget(transaction);
                if (!packOf(transaction.productIdentifier)) tellUnknown();
            }
            callIf(onSent);
        },
        false);
}

void sendReceipts(std::function<void()> onSent) {
    const Value told = loadIapData();  // the home speaks of these first
    auto left = unsent(Book().paid());
    // Receipts that `loadIapData` still holds are left to `iapDataCheck`, so they aren't sent from
    // both sides.
    std::erase_if(left, [&](const StoreTransaction& each) { return told.has(each.identifier); });
    // Needed before the loop: with nothing to send, no answer would ever bring `onSent`.
    if (left.empty()) return callIf(onSent);
    // The count is full before the first sending, so an early answer can't end it too soon. With
    // three receipts it goes 3, 2, 1, 0, and `onSent` comes once, whatever the order of the
    // answers.
    for (auto waiting = std::make_shared<std::size_t>(left.size()); const StoreTransaction& each : left)
        sendReceipt(each, [=] {
            if (--*waiting == 0) callIf(onSent);
        });
}

// Limited to the present account, since this player is the one who gets told.
std::vector<StoreTransaction> pendingReceipts() { return unsent(loadIapData(), true); }
