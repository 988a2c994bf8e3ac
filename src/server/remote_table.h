// Tables of the server that the client reads and writes row by row (the account, the application's settings,
// purchases), the server's clock, and the list of downloadable files behind the SQL endpoint.
#pragma once

#include "server/reply.h"

#include <optional>
#include <string>

// Members stand in the order in which they must be named. Conditions are column → value; see `rowCondition`.
struct LoadParams {
    Value condition = {};
    std::string limit = "1", offset = "0", order = "id ASC";
};

// Replies with a row as JSON, or "NoData". `type` is "first".
void loadDB(const std::string& table, const std::string& type, const LoadParams& params,
            ReplyHandler onResponse);
// Replies "INSERT" or "UPDATE"; anything else is a failure. A key `id` of "" asks for a new row.
void saveDB(const std::string& table, const Value& key, const Value& values, ReplyHandler onResponse,
            bool autoTime = true);
// Replies with epoch seconds; whatever is no positive whole number counts as a transport failure.
void getDBtime(ReplyHandler onResponse);
// Sets the game's clock by the server's, after a pause and with each stamina point. A reply that is no clock
// reading leaves it as it is.
void SuspendtimeCheckFnc();
void getDBsql(const std::string& sqlText, ReplyHandler onResponse);

// The condition as the server reads it: {"id": 5} gives `id`=5, a text is compared by LIKE, a list gives one
// OR for each entry. "cOR" and "cAND" hold columns with lists of values or of comparisons (">=5"),
// "freeFields" a finished clause. Nothing when a text to compare with is empty: such a request would find
// other rows.
std::optional<std::string> rowCondition(const Value& condition);
