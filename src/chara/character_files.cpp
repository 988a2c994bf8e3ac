#include "chara/character_files.h"

#include "engine/log.h"

namespace {

std::optional<std::filesystem::path> placeOf(const std::string& name) {
    return pathInside(folders().application, "data/chara/" + name + ".json");
}

}  // namespace

bool hasCharacterFile(const std::string& name) {
    // A name that yields no place counts as a file that doesn't exist.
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

std::string builtLike(const std::string& id) {
    constexpr int firstMonster = 20001, furthest = 100;
    int no = Value(id).whole();
    // Searches downwards: 20150 tries 20149 to 20050, and 20003 just 20002 and 20001. A hero's
    // number lies below firstMonster, so the loop doesn't run.
    for (int like = no - 1; like >= std::max(firstMonster, no - furthest); like--)
        if (std::string other = std::to_string(like); hasCharacterFile(other + "/c_data")) return other;
    return "10001";
}
