/*
 * Turns what the client writes in SQL-like text into Values and picks the function that acts on
 * them. A table request goes through answerTable to load or save, which read its condition and
 * values and pass them on by the table's name. The SQL endpoint cuts its body into a query and a
 * device, insists on an account for that device, and asks the records before the downloads. The
 * readers skip, readQuoted and readDigits take what they have read off the front of the view, so
 * the next one goes on from there.
 */
#include "localserver/tables.h"

#include "engine/encoding.h"
#include "localserver/accounts.h"
#include "localserver/call.h"
#include "localserver/nats_jwt.h"
#include "localserver/receipts.h"
#include "localserver/records.h"

namespace localserver {

namespace {

// Leaves the text as it was when the start doesn't match, so a caller can try one form after
// another.
bool skip(std::string_view& text, std::string_view start) {
    if (text.substr(0, start.size()) != start) return false;
    text.remove_prefix(start.size());
    return true;
}

// The rest of a quoted text, up to and with its closing quote.
std::optional<std::string> readQuoted(std::string_view& text) {
    std::string out;
    while (!text.empty()) {
        // The doubled quote must be tried before the single one, or the text would end at its
        // first half: it''s' AND gives it's and leaves the AND.
        if (skip(text, "''")) {
            out += '\'';
        } else if (skip(text, "'")) {
            return out;
        } else {
            // Drops the backslash and takes the next character as it is, so an escaped quote
            // doesn't end the text.
            if (text[0] == '\\' && text.size() > 1) text.remove_prefix(1);
            out += text[0];
            text.remove_prefix(1);
        }
    }
    return std::nullopt;
}

// `id`= asks for a new row, so a number may be missing.
std::string readDigits(std::string_view& text) {
    // When digits run to the end the search gives npos, which min cuts down to the size.
    std::size_t length = std::min(text.find_first_not_of("0123456789"), text.size());
    std::string digits(text.substr(0, length));
    text.remove_prefix(length);
    return digits;
}

// "oudid=X;first=5" as column → text.
Value readValues(std::string_view text) {
    // Only the first = parts a pair: a=b=c becomes a → b=c. A piece without = is dropped.
    Value::Members values;
    for (const std::string& pair : split(text, ';'))
        if (std::size_t equals = pair.find('='); equals != std::string::npos)
            values.emplace_back(pair.substr(0, equals), pair.substr(equals + 1));
    return Value::object(std::move(values));
}

// The pair with which clients sign in at the rooms.
KeyPair roomKeys(World& world) {
    // Only the secret half is stored, as hex, and the pair is derived from it on each call, so it
    // outlasts a restart.
    return keyPairOf(fromHex(world.secret("SEC_KEY", [] { return toHex(newKeyPair().secret); })));
}

// The settings of the whole application; what this server knows itself is filled in.
Value applicationRecord(World& world) {
    Value record = world.content.page("appMasters");
    record.remove("supportMail");
    // The record carries roomlink as JSON within a text, so the keys go in while it is still a
    // Value, and the dump comes last.
    Value roomlink = record["roomlink"];
    KeyPair keys = roomKeys(world);
    roomlink.set("API_KEY", toHex(keys.key));
    roomlink.set("SEC_KEY", toHex(keys.secret));
    record.set("roomlink", roomlink.dump());
    record.set("bgm", record["bgm"].dump());
    record.set("loadfiletime", std::to_string(world.downloads().newest()));
    record.set("fileDLurl", world.address + "/files/");
    for (const char* page : {"supurl", "creditURL", "ppurlausp"})
        if (std::string path = record[page].text(""); path.starts_with('/'))
            record.set(page, world.address + path);
    return record;
}

std::string load(World& world, const Form& form) {
    Value condition = readCondition(form.text("key"));
    // Stays absent for an unknown table, which ends as "NoData".
    Value row;
    if (form.text("table") == "ids") row = readAccount(world, form.device, condition);
    if (form.text("table") == "appMasters" && condition["id"].text("") == "1") row = applicationRecord(world);
    return row.isObject() ? wireText(row) : "NoData";
}

std::string save(World& world, const Form& form) {
    Value key = readCondition(form.text("key"));
    Value values = readValues(form.text("values"));
    const std::string& table = form.text("table");
    if (table == "ids" && key.has("id")) return writeAccount(world, form.device, key, values);
    if (table == "products") return saveReceipt(world, values);
    int account = accountOf(world, form.device);
    if (table == "players") return writeDiamonds(world, account, key, values);
    if (table == "mails") return writeMail(world, account, values);
    if (table == "logs") return writeLog(world, account, values);
    return "error";
}

}  // namespace

Value readCondition(std::string_view text) {
    Value::Members condition;
    while (!text.empty()) {
        // Each pair after the first needs AND before it. `id`=5 AND `oudid` LIKE 'X' gives id →
        // "5" and oudid → "X", the number as text too. An empty text gives an empty object, not an
        // absent one.
        if (!condition.empty() && !skip(text, " AND ")) return {};
        if (!skip(text, "`")) return {};
        std::size_t end = text.find('`');
        if (end == std::string_view::npos) return {};
        std::string column(text.substr(0, end));
        text.remove_prefix(end + 1);
        if (skip(text, "=")) {
            condition.emplace_back(column, readDigits(text));
        } else if (skip(text, " LIKE '")) {
            auto value = readQuoted(text);
            if (!value) return {};
            condition.emplace_back(column, *value);
        } else {
            return {};
        }
    }
    return Value::object(std::move(condition));
}

std::string answerTable(World& world, const Form& form) {
    if (form.has("getTime")) return std::to_string(world.now());
    if (form.text("findCase") == "load" && form.text("type") == "first") return load(world, form);
    if (form.text("findCase") == "save") return save(world, form);
    return "error";
}

std::string answerQuery(World& world, std::string_view body) {
    // The query is not percent-encoded: it holds spaces, "=" and ";".
    constexpr std::string_view start = "sql=", end = "&val=";
    // The last "&val=" counts, so a query may hold one itself. In "sql=SELECT a&val=X" it stands
    // at 12, and the query is the 8 characters from 4 on.
    std::size_t length = body.rfind(end);
    if (!body.starts_with(start) || length == std::string_view::npos) return "MISS";
    int account = accountOf(world, std::string(body.substr(length + end.size())));
    std::string_view query = body.substr(start.size(), length - start.size());
    if (!account) return "MISS";
    if (auto answer = answerStatement(world, account, query)) return *answer;
    Value rows = world.downloads().list(query);
    // Absent means that the query wasn't understood, empty that it matched nothing; the client is
    // told the two apart.
    if (rows.isAbsent()) return "MISS";
    return rows.empty() ? "null" : rows.dump();
}

}  // namespace localserver
