// The file of texts as it was read: for each number its texts, by the code of their column.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <unordered_map>

using TextColumns = std::map<std::string, std::string, std::less<>>;
using TextTable = std::unordered_map<int, TextColumns>;

// A line that makes no sense is reported and left out; a file that cannot be read gives no texts.
TextTable readTextTable(const std::filesystem::path& file);
