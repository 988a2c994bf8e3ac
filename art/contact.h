// Contact sheets: all pictures of a folder on one page with their names, to look at while drawing.
#pragma once

#include <filesystem>
#include <string>

namespace art {

// One sheet for each folder whose path begins with the prefix, in out/contact.
void makeContactSheets(const std::filesystem::path& out, const std::string& prefix);

}  // namespace art
