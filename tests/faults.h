// Whatever the program reports as a fault while a test runs fails this test, unless the test brings it about:
//     mayReport("damaged picture");
#pragma once

#include <string>

// Until the test ends, faults may be reported that hold these words.
void mayReport(std::string words);
