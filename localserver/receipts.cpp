/*
 * Turns what clients tell of their purchases into packs to be credited. saveReceipt keeps one row
 * for each order once findPayment knows the payment; takePaidPacks later goes through the
 * uncredited rows, marks those that are paid and returns their packs. Both ask paymentOf anew, so
 * what counts is the payment as it stands at that moment, not a copy in the row.
 */
#include "localserver/receipts.h"

#include "localserver/storefront.h"

namespace localserver {

namespace {

std::optional<Payment> paymentOf(World& world, const Value& row) {
    // Both were encoded once more by their sender, who also wrote stars for underlines.
    std::string receipt = decodePercent(row["data"].text("")), signature = decodePercent(row["sig"].text(""));
    // Only after decoding, because an encoded star would still read %2A.
    replaceAll(receipt, "*", "_");
    // The signature may come wrapped in an object; plain text is taken as it is.
    if (Value whole = Value::parse(signature); whole.isObject()) signature = whole["signature"].text("");
    return findPayment(world, receipt, signature);
}

}  // namespace

std::string saveReceipt(World& world, const Value& row) {
    auto payment = paymentOf(world, row);
    int account = row["mid"].whole();
    if (!payment || world.state->rows("SELECT 1 FROM ids WHERE id = ?", {account}).empty()) return "error";
    // Clients name a payment that they don't understand by its other number.
    std::string name = row["pid"].text("");
    // Either number is accepted, but the row is filed under the order, so both lead to the same
    // row.
    if (name != payment->order && name != payment->nonce) return "error";
    // Asked before the insert, since afterwards the row is there in either case. "UPDATE" is also
    // the answer when the row stays untouched, because it is credited already or belongs to
    // another account.
    bool isKnown = !world.state->rows("SELECT 1 FROM products WHERE pid = ?", {payment->order}).empty();
    // A client that found no such pack at first may know it later.
    world.state->run(R"(INSERT INTO products (pid, mid, inappid, "case", data, sig, created)
                        VALUES (?, ?, ?, ?, ?, ?, ?)
                        ON CONFLICT (pid) DO UPDATE SET inappid = excluded.inappid, "case" = excluded."case"
                        WHERE credited = 0 AND mid = excluded.mid)",
                     {payment->order, account, row["inappid"].whole(), row["case"].whole(), row["data"],
                      row["sig"], world.now()});
    return isKnown ? "UPDATE" : "INSERT";
}

// Goes by the order of the rows in payments, not by when the receipts arrived.
std::string orderWithFirstBonus(Call& call) {
    for (const Value& row : call.world.state->rows(
             R"(SELECT products.* FROM products JOIN payments ON payments.id = pid
                WHERE mid = ? AND "case" = 1 ORDER BY payments.rowid)",
             {call.player.id})) {
        auto payment = paymentOf(call.world, row);
        // A payment taken back before its gems were credited does not use up the first bonus; the
        // next such pack then brings it. Once credited, it still counts.
        if (!payment || (payment->isTakenBack && !row["credited"].whole())) continue;
        if (packOf(call.world.content, payment->product)["firstBonus"].whole()) return payment->order;
    }
    return "";
}

std::vector<Value> takePaidPacks(Call& call, int only) {
    std::vector<Value> packs;
    // Looked up once before the loop, because that search reads the credited marks that the loop
    // changes.
    std::string first = orderWithFirstBonus(call);
    for (const Value& row : call.world.state->rows(
             R"(SELECT * FROM products WHERE mid = ? AND "case" = 1 AND credited = 0)", {call.player.id})) {
        auto payment = paymentOf(call.world, row);
        // An unpaid row stays uncredited, so a later call can still find it paid. The same holds
        // for a pack that is unknown or not the one asked for.
        if (!payment || !payment->isPaid) continue;
        Value pack = packOf(call.world.content, payment->product);
        if (pack.isAbsent() || (only >= 0 && pack["id"].whole() != only)) continue;
        call.world.state->run("UPDATE products SET credited = 1 WHERE pid = ?", {row["pid"]});
        // The pack keeps its firstBonus only for that one order; for every other it is set to 0.
        if (payment->order != first) pack.set("firstBonus", 0);
        packs.push_back(std::move(pack));
    }
    return packs;
}

}  // namespace localserver
