/*
 * Stores single values as text files in the documents folder, one per key, and turns
 * comma-separated tables into rows or maps. Saving and loading both build their path through
 * fileOf, so a value must be read with the same `perServer` it was written with.
 */
#include "shell/small_files.h"

#include "engine/files.h"
#include "engine/log.h"
#include "shell/game_state.h"
#include "shell/text_helpers.h"

namespace {

// The backslash is a sign of the name: the file does not lie in the folder of the server's tables.
std::filesystem::path fileOf(const std::string& key, bool perServer) {
    // Key "a" on server 3 becomes "server_3\a"; without a server number, 0 is used.
    std::string name = perServer ? "server_" + std::to_string(game.SERVER_NO.value_or(0)) + "\\" + key : key;
    return folders().documents / name;
}

std::vector<std::string> linesOf(std::string text) {
    // Pairs go first: otherwise "\r\n" would become two line ends, and the blank line between
    // would end the table in csv_to_keyedArray.
    replaceAll(text, "\r\n", "\n");
    replaceAll(text, "\r", "\n");
    return split(text, "\n");
}

std::string fileOfKind(const std::string& kind) {
    if (kind == "herolv") return "csv/heroexptable";
    if (kind == "teamlv") return "csv/lvexptable";
    return "csv/skillcosttable";
}

}  // namespace

void dataSaveSys(const std::string& key, const Value& value, bool perServer) {
    print("save_sys " + key);
    writeFile(fileOf(key, perServer), value.isBool() ? value.dump() : value.text(""));
}

std::string dataLoadSys(const std::string& key, bool perServer) {
    std::string text = readFile(fileOf(key, perServer)).value_or("");
    replaceAll(text, "\r\n", "\n");
    return text;
}

std::map<int, Value> csv_to_keyedArray(const std::string& kind) {
    std::map<int, Value> levels;
    auto lines = linesOf(readFile(folders().downloads / fileOfKind(kind)).value_or(""));
    auto columns = split(lines[0], ",");
    // The row's position is the level, whatever its first field says; row 0 holds the column
    // names.
    for (int level = 1; level < int(lines.size()); level++) {
        auto fields = split(lines[std::size_t(level)], ",");
        // The first row with an empty first field ends the table, so later rows are not read.
        if (fields[0].empty()) break;
        // Stops at the shorter of the two: 3 fields under 5 columns set 3 values.
        for (std::size_t i = 0; i < std::min(fields.size(), columns.size()); i++)
            levels[level].set(columns[i], fields[i]);
    }
    return levels;
}

std::vector<std::vector<std::string>> csv_to_array(const std::string& text, const std::string& separator) {
    std::vector<std::vector<std::string>> rows;
    for (const std::string& line : linesOf(text))
        if (!line.empty()) rows.push_back(split(line, separator));
    return rows;
}
