// The generic endpoints: rows of the few tables that the client reads and writes by name, and the clock.
#pragma once

#include "localserver/form.h"
#include "localserver/world.h"

namespace localserver {

// What the table endpoint answers: a row, "NoData", "INSERT", "UPDATE", the time, or "error".
std::string answerTable(World& world, const Form& form);

// The SQL endpoint: the list of downloads that the client's query asks for, "null" when none matches; what
// records.h knows; "MISS" for every other query.
std::string answerQuery(World& world, std::string_view body);

// `column`=5 AND `other` LIKE 'text' as column → value; absent when the text has any other form. No text of
// a client is ever run as a condition.
Value readCondition(std::string_view text);

}  // namespace localserver
