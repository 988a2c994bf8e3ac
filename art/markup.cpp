/*
 * Makes text fit to stand in SVG: attribute passes its value through escaped, while the name goes
 * in as it is.
 */
#include "art/markup.h"

namespace art {

std::string escaped(std::string_view plain) {
    std::string result;
    for (char sign : plain) {
        switch (sign) {
            case '&':
                result += "&amp;";
                break;
            case '<':
                result += "&lt;";
                break;
            case '"':
                result += "&quot;";
                break;
            // An apostrophe passes unchanged, since attribute puts values in double quotes.
            default:
                result += sign;
        }
    }
    return result;
}

std::string attribute(std::string_view name, std::string_view value) {
    return " " + std::string(name) + "=\"" + escaped(value) + "\"";
}

}  // namespace art
