/*
 * Checks and stores the records that clients send directly. Each function compares the account
 * handed in with the one that the record names, and changes nothing when they differ. SQL text
 * from a client is only matched against two fixed forms by readNumbers; the numbers found there go
 * as parameters into a statement written here, or are compared with the account.
 */
#include "localserver/records.h"

#include "localserver/form.h"
#include "localserver/player.h"

namespace localserver {

namespace {

constexpr int mostDiamonds = 9999999;
constexpr std::size_t longestMail = 100;

// The whole numbers at the places of "?"; nothing when the statement has another form.
std::optional<std::vector<int>> readNumbers(std::string_view statement, std::string_view form) {
    std::vector<int> numbers;
    while (!form.empty()) {
        if (form.front() != '?') {
            if (statement.empty() || statement.front() != form.front()) return std::nullopt;
            statement.remove_prefix(1);
        } else {
            // 1 for a minus, else 0, and so also the place where the digits begin. "-12;" gives
            // sign 1 and end 3, the digits "12" and the number -12.
            std::size_t sign = statement.starts_with('-');
            // When the digits reach the end of the text, the search gives npos; the size takes its
            // place.
            std::size_t end = std::min(statement.find_first_not_of("0123456789", sign), statement.size());
            int number = wholeNumber(statement.substr(sign, end - sign));
            // The digits go in without their minus, so a result below 0 cannot be a number from
            // the text.
            if (number < 0) return std::nullopt;
            numbers.push_back(sign ? -number : number);
            statement.remove_prefix(end);
        }
        form.remove_prefix(1);
    }
    // Anything left behind the form refuses the whole, so no second statement can be appended.
    return statement.empty() ? std::optional(numbers) : std::nullopt;
}

}  // namespace

std::string writeDiamonds(World& world, int account, const Value& key, const Value& values) {
    int balance = wholeNumber(values["diamond"].text(""));
    auto player = Player::load(*world.state, account);
    if (!player || key["id"].whole() != account || balance < 0 || balance > mostDiamonds) return "error";
    // Kept among the notes, apart from gem and gemfree, which payGems spends.
    player->notes.set("diamond", balance);
    player->save(*world.state);
    return "UPDATE";
}

std::string writeLog(World& world, int account, const Value& values) {
    // Account 0 is refused even when the record names 0 as well.
    if (!account || values["mid"].whole() != account) return "error";
    world.state->run(
        R"(INSERT INTO logs (mid, qty, after, "case", created) VALUES (?, ?, ?, ?, ?))",
        {account, values["qty"].whole(), values["after"].whole(), values["case"].whole(), world.now()});
    return "INSERT";
}

std::string writeMail(World& world, int account, const Value& values) {
    int target = values["mid"].whole();
    std::string text = decodePercent(values["data"].text(""));
    // Counted after decoding, so that %20 is one letter and not three. Exactly 100 letters still
    // fit.
    bool isFit = !text.empty() && lettersIn(text) <= longestMail;
    if (!account || values["writer"].whole() != account || !isFit || !Player::load(*world.state, target))
        return "error";
    world.state->run("INSERT INTO mails (mid, writer, data, created) VALUES (?, ?, ?, ?)",
                     {target, account, text, world.now()});
    return "INSERT";
}

std::optional<std::string> answerStatement(World& world, int account, std::string_view statement) {
    if (auto asked = readNumbers(statement, "SELECT `id`, `diamond` FROM `players` WHERE `id` = ?;")) {
        auto player = Player::load(*world.state, account);
        // "MISS" means that the form was known but the player or the number does not fit; nothing
        // at all means another form.
        if (!player || asked->at(0) != account) return "MISS";
        Value row = Value::object({{"id", account}, {"diamond", player->notes["diamond"].whole()}});
        return Value::list({row}).dump();
    }
    constexpr auto note = "INSERT INTO `black` (`id`, `mid`, `case`, `created`) VALUES (NULL, ?, ?, ?);";
    if (auto told = readNumbers(statement, note)) {
        // The number may come with a minus: for account 57 both 57 and -57 pass, and the row keeps
        // the sign.
        if (std::abs(told->at(0)) != account) return "MISS";
        world.state->run(R"(INSERT INTO black (mid, "case", created) VALUES (?, ?, ?))",
                         {told->at(0), told->at(1), world.now()});
        return "INSERT";
    }
    return std::nullopt;
}

}  // namespace localserver
