/*
 * Finds, creates and hands over the accounts in table `ids`, by the identity that a device sends.
 * Which fields a request carries decides what is read or written. A move to another device takes
 * two requests: a read with code and password leaves a permit in `transfers`, and a write with a
 * new identity from that same device uses it. The move empties code and password, and a change of
 * either withdraws the permits.
 */
#include "localserver/accounts.h"

#include <crypt.h>

namespace localserver {

namespace {

// `setting` is either a fresh salt or a whole stored hash, since a hash begins with the setting it
// was made with. On failure crypt_r gives null or a text that starts with '*'; both become an
// empty text here.
std::string hashed(const std::string& password, const std::string& setting) {
    auto data = std::make_unique<crypt_data>();
    const char* hash = crypt_r(password.c_str(), setting.c_str(), data.get());
    return hash && hash[0] != '*' ? hash : "";
}

std::string newHash(const std::string& password) {
    // With null and 0 for the random bytes, the library takes them from the system. The result
    // lies in a static buffer of the library, so it is used at once.
    const char* setting = crypt_gensalt("$y$", 1, nullptr, 0);  // yescrypt
    return setting ? hashed(password, setting) : "";
}

bool isRight(const std::string& password, const std::string& hash) {
    // The first test matters because hashed() is empty when it fails, and would then equal the
    // column of an account without a password.
    return !hash.empty() && hashed(password, hash) == hash;
}

// All columns as texts, as the table endpoint gives them.
Value asClientSees(const Value& row) {
    return Value::object({{"id", row["id"].text("")},
                          {"oudid", row["oudid"]},
                          {"first", row["first"]},
                          {"code", ""},
                          {"pass", ""}});
}

// The account that this pair opens. From now on the device may take it over.
Value readForTransfer(World& world, const std::string& device, const std::string& code,
                      const std::string& password) {
    // Accounts that have moved all have an empty code, so an empty one must not reach the query.
    if (code.empty() || password.empty()) return {};
    // Each hash has its own salt, so the password cannot be part of the query and is tried on the
    // row found.
    for (const Value& row : world.state->rows("SELECT * FROM ids WHERE code = ?", {code})) {
        if (!isRight(password, row["pass"].text(""))) continue;
        world.state->run("INSERT OR REPLACE INTO transfers (oudid, account) VALUES (?, ?)",
                         {device, row["id"]});
        Value answer = asClientSees(row);
        // The client gets back the code and password as it sent them; the stored hash stays here.
        answer.set("code", code);
        answer.set("pass", password);
        answer.set("oudid", "");  // the identity alone opens the account
        return answer;
    }
    return {};
}

std::string insertAccount(World& world, const std::string& device, const Value& values) {
    // A device can only create a row for its own identity.
    if (values["oudid"].text("") != device || device.size() < 8 || device.size() > 100) return "error";
    // A repeated request finds its row already there.
    if (!accountOf(world, device)) world.state->run("INSERT INTO ids (oudid) VALUES (?)", {device});
    return "INSERT";
}

// `device` is the one that asks and must hold a permit; `identity` is the one that will hold the
// account afterwards.
std::string takeOver(World& world, const std::string& device, int account, const Value& values) {
    std::string identity = values["oudid"].text("");
    bool mayTake =
        !world.state->rows("SELECT 1 FROM transfers WHERE oudid = ? AND account = ?", {device, account})
             .empty();
    if (!mayTake || identity.size() < 8 || identity.size() > 100) return "error";
    int holder = accountOf(world, identity);
    // The permit outlives the move, so a repeated request gets this far and hears of success
    // again. An identity that holds a different account is turned away below, or it would have
    // two.
    if (holder == account) return "UPDATE";  // a repeated request
    if (holder) return "error";
    // Once the account has moved its password is empty, so a second device with an older permit
    // changes no row here and gets "error".
    bool hasMoved = world.state->together([&] {
        // The new device counts its wishes for itself.
        return world.state->run("DELETE FROM answers WHERE mid = ?", {account}) &&
               world.state->run(
                   "UPDATE ids SET oudid = ?, first = ?, code = '', pass = '' WHERE id = ? AND pass <> ''",
                   {identity, values["first"].text("0"), account}) &&
               world.state->changes() > 0;
    });
    return hasMoved ? "UPDATE" : "error";
}

// With a new code or password, whoever read the account with the old ones may no longer take it.
void endTransfers(World& world, int account) {
    world.state->run("DELETE FROM transfers WHERE account = ?", {account});
}

}  // namespace

int accountOf(World& world, const std::string& device) {
    if (device.empty()) return 0;
    return world.state->row("SELECT id FROM ids WHERE oudid = ?", {device})["id"].whole();
}

Value readAccount(World& world, const std::string& device, const Value& condition) {
    if (condition.has("code"))
        return readForTransfer(world, device, condition["code"].text(""), condition["pass"].text(""));
    // The row is found by the device's identity and the condition is only compared with it, so
    // asking for another account's id gives absent.
    auto rows = world.state->rows("SELECT * FROM ids WHERE oudid = ?", {device});
    if (rows.empty()) return {};
    bool isAsked = condition.has("id") ? condition["id"].text("") == rows[0]["id"].text("")
                                       : condition["oudid"].text("") == device;
    return isAsked ? asClientSees(rows[0]) : Value();
}

std::string writeAccount(World& world, const std::string& device, const Value& key, const Value& values) {
    std::string id = key["id"].text("");
    if (id.empty()) return insertAccount(world, device, values);
    int account = accountOf(world, device);
    // This has to come before the test for ownership, because the device that takes an account
    // over does not hold it yet.
    if (values.has("oudid")) return takeOver(world, device, key["id"].whole(), values);
    if (!account || account != key["id"].whole() || !values.has("first")) return "error";
    world.state->run("UPDATE ids SET first = ? WHERE id = ?", {values["first"].text("0"), account});
    return "UPDATE";
}

std::string transferCode(World& world, int account) {
    auto rows = world.state->rows("SELECT code FROM ids WHERE id = ?", {account});
    if (rows.empty()) return "";
    if (rows[0]["code"].text("").empty()) renewTransferCode(world, account);
    return world.state->row("SELECT code FROM ids WHERE id = ?", {account})["code"].text("");
}

void renewTransferCode(World& world, int account) {
    // Drawn again until no account has it, so that a code leads to one account.
    std::string code = world.draws.code(8);
    while (!world.state->rows("SELECT 1 FROM ids WHERE code = ?", {code}).empty())
        code = world.draws.code(8);
    world.state->run("UPDATE ids SET code = ? WHERE id = ?", {code, account});
    endTransfers(world, account);
}

void setTransferPassword(World& world, int account, const std::string& password) {
    // If hashing fails, an empty text is stored, and isRight accepts no password for the account
    // until a new one is set.
    world.state->run("UPDATE ids SET pass = ? WHERE id = ?", {newHash(password), account});
    endTransfers(world, account);
}

}  // namespace localserver
