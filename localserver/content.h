// Content: the game's data as its authors write them, files below localserver/content, each read once.
#pragma once

#include "engine/value.h"

#include <filesystem>
#include <map>
#include <memory>
#include <vector>

namespace localserver {

// The rows of a table, each a column → value object. "," separates the fields and stands in no text.
struct Table {
    std::vector<Value> rows;
    std::map<int, std::size_t> places;  // number in the first column → its row

    // Absent when there is none.
    const Value& operator[](int no) const;
};

class Content {
public:
    explicit Content(std::filesystem::path folder) : folder_(std::move(folder)) {}

    const std::filesystem::path& folder() const { return folder_; }
    // "gemshop" for gemshop.json. Absent when there is none.
    const Value& page(const std::string& name) const;
    // "stages" for stages.csv; "masters/itemMasters" for all tables of that folder together.
    const Table& table(const std::string& name) const;
    const Value& item(int no) const { return table("masters/itemMasters")[no]; }
    // What was wrong with the files read so far; the log has it, too.
    const std::vector<std::string>& faults() const { return faults_; }
    void fault(const std::string& what) const;

private:
    void addRows(Table& table, const std::filesystem::path& file) const;

    std::filesystem::path folder_;
    mutable std::map<std::string, Value> pages_;
    mutable std::map<std::string, Table> tables_;
    mutable std::vector<std::string> faults_;
};

}  // namespace localserver
