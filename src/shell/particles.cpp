/*
 * Turns the XML of a particle description into a flat table by a light scan for tags instead of a
 * full parser. loadParticles reads the file and hands its text to readParticles, which cuts out
 * the tags; readElement splits a tag into words and stores its numbers under names made by
 * parameterName.
 */
#include "shell/particles.h"

#include "engine/files.h"
#include "engine/log.h"

namespace {

std::string parameterName(const std::string& element, std::string attribute) {
    if (attribute == "value") return element;
    if (attribute != "x" && attribute != "y") attribute[0] = char(std::toupper(std::uint8_t(attribute[0])));
    return element + attribute;
}

// Everything else, blanks, quotes and "=", only separates.
std::vector<std::string> wordsOf(std::string_view text) {
    std::vector<std::string> words(1);
    for (char sign : text) {
        // The cast matters: a char may be negative, which isalnum doesn't accept.
        if (std::isalnum(std::uint8_t(sign)) || sign == '.' || sign == '-')
            words.back() += sign;
        else if (!words.back().empty())
            words.emplace_back();
    }
    return words;
}

// One tag without its brackets: the element, then attributes and their values in turn.
void readElement(std::string_view tag, Value& table) {
    auto words = wordsOf(tag);
    const std::string& element = words[0];
    if (element == "particleEmitterConfig") return;
    // The last word can be empty, and i + 1 < size passes over it: gravity x="0" y="-5"/ becomes
    // gravity, x, 0, y, -5 and an empty word, and the pairs at 1 and 3 are read.
    for (std::size_t i = 1; i + 1 < words.size(); i += 2) {
        const std::string &attribute = words[i], &value = words[i + 1];
        if (element == "texture") {
            if (attribute == "name") table.set("textureName", value);
        } else if (attribute != "data") {
            if (auto number = parseNumber(value)) table.set(parameterName(element, attribute), *number);
        }
    }
}

}  // namespace

Value readParticles(std::string_view pex) {
    Value table = Value::object();
    for (std::size_t open = pex.find('<'); open != pex.npos; open = pex.find('<', open + 1)) {
        // When no bracket follows, npos makes the length so large that substr takes the rest of
        // the text.
        std::string_view tag = pex.substr(open + 1, pex.find_first_of("<>", open + 1) - open - 1);
        bool isElement =
            !tag.empty() && std::isalnum(std::uint8_t(tag[0]));  // no closing tag, no declaration
        if (isElement) readElement(tag, table);
    }
    // A life span of 0 becomes 1 before the value is stored a second time, under the spelling with
    // a small s.
    if (table["particleLifeSpan"].num() == 0.0) table.set("particleLifeSpan", 1);
    if (table.has("particleLifeSpan")) table.set("particleLifespan", table["particleLifeSpan"]);
    return table;
}

Value loadParticles(const std::string& folder) {
    auto text = readFile(assetPath(folder + "particle.pex"));
    if (!text) {
        report(folder + "particle.pex not found");
        return {};
    }
    Value table = readParticles(*text);
    table.set("textureFileName", folder + "texture.png");
    return table;
}
