// Content: the game's data as its authors write them, files below localserver/content, read once.
#pragma once

#include "engine/value.h"

#include <filesystem>
#include <map>

namespace localserver {

class Content {
public:
    explicit Content(std::filesystem::path folder) : folder_(std::move(folder)) {}

    // The JSON file of that name, "gemshop" for gemshop.json. Absent when there is none.
    const Value& page(const std::string& name) const;

private:
    std::filesystem::path folder_;
    mutable std::map<std::string, Value> pages_;
};

}  // namespace localserver
