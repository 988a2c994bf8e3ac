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

std::string builtLike(const std::string& id) {
    constexpr int firstOfSpecies[] = {20001, 20004, 20008, 20011, 20015, 20017,
                                      20021, 20024, 20028, 20031, 20500};
    int no = Value(id).whole(), like = 10001;
    for (int first : firstOfSpecies)
        if (first <= no && no < 100000) like = first;
    return std::to_string(like);
}
