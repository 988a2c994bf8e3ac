// Columns: what each column of the content's tables holds. Whoever adds one names it in columns.cpp.
#pragma once

#include "localserver/content.h"

namespace localserver {

// "stages.csv 103: lv is no number: 1o", "stages.csv: no column is called staminna".
std::vector<std::string> columnFaults(const Content& content);

}  // namespace localserver
