#include "chara/character_files.h"

#include "engine/log.h"

namespace {

std::optional<std::filesystem::path> placeOf(const std::string& name) {
    return pathInside(folders().application, "data/chara/" + name + ".json");
}

}  // namespace

bool hasCharacterFile(const std::string& name) {
    auto place = placeOf(name);
    std::error_code fault;
    return place && std::filesystem::is_regular_file(*place, fault);
}

Value readCharacterFile(const std::string& name) {
    auto place = placeOf(name);
    auto content = place ? readFile(*place) : std::nullopt;
    Value record = content ? Value::parse(*content) : Value();
    if (!record.isObject()) report((content ? "damaged" : "missing") + (" character data: " + name));
    return record;
}
