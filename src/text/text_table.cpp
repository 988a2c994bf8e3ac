#include "text/text_table.h"

#include "engine/log.h"

#include <charconv>
#include <fstream>

namespace {

std::string_view withoutBlanks(std::string_view line) {
    line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
    while (line.ends_with(' ') || line.ends_with('\r'))
        line.remove_suffix(1);
    return line;
}

std::string withLineBreaks(std::string_view written) {
    std::string text(written);
    for (auto at = text.find("\\n"); at != text.npos; at = text.find("\\n", at))
        text.replace(at, 2, "\n");
    return text;
}

// None when the number is damaged or stands in the file already: its first entry counts.
TextColumns* addEntry(TextTable& table, std::string_view number) {
    int id = 0;
    auto [rest, error] = std::from_chars(number.begin(), number.end(), id);
    if (error != std::errc() || rest != number.end()) return nullptr;
    auto [entry, isNew] = table.try_emplace(id);
    return isNew ? &entry->second : nullptr;
}

// "zHt  確定": the code of a column and its text.
bool addColumn(TextColumns& columns, std::string_view line) {
    auto codeEnd = line.find(' ');
    if (codeEnd == line.npos) return false;
    auto text = withLineBreaks(withoutBlanks(line.substr(codeEnd)));
    return columns.emplace(line.substr(0, codeEnd), std::move(text)).second;
}

}  // namespace

TextTable readTextTable(const std::filesystem::path& file) {
    TextTable table;
    std::ifstream stream(file);
    TextColumns* columns = nullptr;
    std::string line;
    for (int lineNumber = 1; std::getline(stream, line); ++lineNumber) {
        auto content = withoutBlanks(line);
        if (content.empty() || content.starts_with('#')) continue;
        bool isNumber = !line.starts_with(' ');
        if (isNumber) columns = addEntry(table, content);
        bool understood = columns && (isNumber || addColumn(*columns, content));
        if (!understood) report(file.string() + ": line " + std::to_string(lineNumber) + " is left out");
    }
    if (table.empty()) report(file.string() + " holds no texts");
    return table;
}
