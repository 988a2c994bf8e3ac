// Packs what players download into a few archives, and lists them for the server in downloads/list.json.
#pragma once

#include <filesystem>

namespace art {

// rules: archives.txt; downloads: the folder with the files, where the archives are written too. Archives
// whose files have not changed stay as they are.
void packDownloads(const std::filesystem::path& rules, const std::filesystem::path& downloads);

}  // namespace art
