// Values written to the console, for whoever looks into a running game. Nothing is written outside of the
// simulator.
#pragma once

#include "engine/value.h"

// "table", "text", "number", "flag" or "nothing"; a table can bring a name of its own as `_NAME`.
std::string typeof(const Value& value);
// The type and the value, of a table each entry, two levels deep.
void print_ro(const Value& value);
// The whole value, one entry a line, a tab for each level.
void pr(const Value& value);
// The same, with the plain entries of a table in one line.
void var_dump(const Value& value);
