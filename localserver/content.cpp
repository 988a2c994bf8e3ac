/*
 * Reads CSV tables and JSON pages from the content folder when first asked for, and answers later
 * requests from maps. The entry goes into the map before its file is read, so a missing file is
 * reported once and stays empty afterwards. References handed out stay valid, since nodes of a
 * std::map do not move.
 */
#include "localserver/content.h"

#include "engine/files.h"
#include "engine/log.h"
#include "localserver/form.h"

#include <algorithm>
#include <sstream>

namespace localserver {

namespace {

// Lookups return it by reference, so it has to outlive every call.
const Value noRow;

}  // namespace

void Content::addRows(Table& table, const std::filesystem::path& file) const {
    std::istringstream lines(readFile(file).value_or(""));
    std::string line;
    std::getline(lines, line);
    std::vector<std::string> columns = split(line, ',');
    while (std::getline(lines, line)) {
        std::vector<std::string> fields = split(line, ',');
        if (fields[0].empty()) continue;
        // A row of the wrong length is reported but kept, with as many columns as both sides have.
        if (fields.size() != columns.size())
            fault(file.filename().string() + ": wrong number of fields: " + line);
        Value row = Value::object();
        for (std::size_t i = 0; i < std::min(fields.size(), columns.size()); i++) {
            auto number = parseNumber(fields[i]);
            row.set(columns[i], number ? Value(*number) : Value(fields[i]));
        }
        // The index is taken before the row is pushed, so it is the place the row is about to get.
        // When a number comes twice, the first row keeps it; the later one is still in rows, but
        // cannot be looked up by number.
        if (auto no = parseNumber(fields[0]); no && !table.places.emplace(int(*no), table.rows.size()).second)
            fault(file.filename().string() + ": number used twice: " + fields[0]);
        table.rows.push_back(std::move(row));
    }
}

const Value& Table::operator[](int no) const {
    auto place = places.find(no);
    return place == places.end() ? noRow : rows[place->second];
}

const Value& Content::page(const std::string& name) const {
    auto [place, isNew] = pages_.try_emplace(name);
    if (isNew) {
        place->second = Value::parse(readFile(folder_ / (name + ".json")).value_or(""));
        if (place->second.isAbsent()) fault("content missing or damaged: " + name + ".json");
    }
    return place->second;
}

const Table& Content::table(const std::string& name) const {
    auto [place, isNew] = tables_.try_emplace(name);
    if (!isNew) return place->second;
    std::vector<std::filesystem::path> files;
    if (std::filesystem::is_directory(folder_ / name)) {
        for (const auto& entry : std::filesystem::directory_iterator(folder_ / name))
            files.push_back(entry.path());
        // A directory is listed in no particular order. Sorting fixes the order of the rows, and
        // with it which of two equal numbers wins.
        std::sort(files.begin(), files.end());
    } else {
        bool isPlain = std::filesystem::exists(folder_ / name);
        files.push_back(folder_ / (isPlain ? name : name + ".csv"));
    }
    for (const auto& file : files)
        addRows(place->second, file);
    if (place->second.rows.empty()) fault("content missing: " + name);
    return place->second;
}

void Content::fault(const std::string& what) const {
    report(what);
    faults_.push_back(what);
}

}  // namespace localserver
