// Bits of SVG text, escaped where it needs to be.
#pragma once

#include <string>
#include <string_view>

namespace art {

std::string escaped(std::string_view plain);
// A blank, the name and the quoted value.
std::string attribute(std::string_view name, std::string_view value);

}  // namespace art
