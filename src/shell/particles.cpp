#include "shell/particles.h"

#include "engine/files.h"
#include "engine/log.h"

#include <regex>

namespace {

std::string parameterName(const std::string& element, std::string attribute) {
    if (attribute == "value") return element;
    if (attribute != "x" && attribute != "y") attribute[0] = char(std::toupper(std::uint8_t(attribute[0])));
    return element + attribute;
}

void readElement(const std::string& element, const std::string& attributes, Value& table) {
    static const std::regex word("[A-Za-z0-9.-]+");
    auto next = std::sregex_iterator(attributes.begin(), attributes.end(), word),
         end = std::sregex_iterator();
    while (next != end) {
        std::string name = next->str();
        if (++next == end) return;
        std::string value = next->str();
        ++next;
        if (element == "texture") {
            if (name == "name") table.set("textureName", value);
        } else if (name != "data") {
            if (auto number = parseNumber(value)) table.set(parameterName(element, name), *number);
        }
    }
}

}  // namespace

Value readParticles(std::string_view pex) {
    // Closing tags do not match, nor does the XML declaration.
    static const std::regex tag("<([A-Za-z0-9:]+)([^>]*)>");
    std::string text(pex);
    Value table = Value::object();
    for (std::sregex_iterator each(text.begin(), text.end(), tag), end; each != end; ++each)
        if ((*each)[1] != "particleEmitterConfig") readElement((*each)[1], (*each)[2], table);
    if (table["particleLifeSpan"].num() == 0.0) table.set("particleLifeSpan", 1);
    if (table.has("particleLifeSpan")) table.set("particleLifespan", table["particleLifeSpan"]);
    return table;
}

Value loadParticles(const std::string& folder) {
    auto path = assetPath(folder + "particle.pex");
    auto text = path ? readFile(*path) : std::nullopt;
    if (!text) {
        report(folder + "particle.pex not found");
        return {};
    }
    Value table = readParticles(*text);
    table.set("textureFileName", folder + "texture.png");
    return table;
}
