// Check: whether the content hangs together, so that whatever one file names is there in another. A server
// says so when it reads its content; the tests don't let faults pass.
#pragma once

#include "localserver/content.h"

#include <functional>
#include <string>
#include <vector>

namespace localserver {

// Whether clients can have this file: "image/document/map/city01.png", "bgm/M3.wav".
using HasFile = std::function<bool(const std::string& path)>;

// A line for each fault: "stage 103: no item 24019999".
std::vector<std::string> contentFaults(const Content& content, const HasFile& hasFile);

}  // namespace localserver
