#include "localserver/content.h"

#include "engine/log.h"

#include <fstream>
#include <sstream>

namespace localserver {

const Value& Content::page(const std::string& name) const {
    auto [place, isNew] = pages_.try_emplace(name);
    if (isNew) {
        std::ifstream file(folder_ / (name + ".json"));
        std::stringstream text;
        text << file.rdbuf();
        place->second = Value::parse(text.str());
        if (place->second.isAbsent()) report("content missing or damaged: " + name + ".json");
    }
    return place->second;
}

}  // namespace localserver
