// What templates can compute beside arithmetic: sin(30), pick(2, 'a', 'b'), random(7, 0, 10) ...
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace art {

// Absent when there is no such function.
std::optional<std::string> callFunction(const std::string& name, const std::vector<std::string>& arguments);

}  // namespace art
