// One line on the console. `report` is for faults that somebody should mend (a damaged file, a missing
// motion): each text is written once a run. `print` speaks only when the console is on.
#pragma once

#include <string_view>

void print(std::string_view line);
void report(std::string_view fault);
void setConsole(bool on);
// Tests hear every fault, also one that was told before.
void hearReports(void (*hear)(std::string_view fault));
