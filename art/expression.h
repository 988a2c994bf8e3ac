// The small language inside a template's holes: {{width / 2}}, {{word ? 12 : 0}}, {{colour.light}}.
// Every value is a text; arithmetic reads it as a number. Used by the templates and the descriptions.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace art {

using Scope = std::map<std::string, std::string, std::less<>>;

// What a hole can ask for beyond arithmetic: colours, paints, random numbers.
class Helpers {
public:
    virtual ~Helpers() = default;
    virtual bool knowsColour(std::string_view name) const = 0;
    // colour.light: one of the tones of a material, or of any colour.
    virtual std::string tone(const std::string& colour, const std::string& tone) const = 0;
    virtual std::string call(const std::string& function, const std::vector<std::string>& arguments) = 0;
};

std::string evaluate(std::string_view expression, const Scope& scope, Helpers& helpers);
// A text with its holes filled.
std::string fillHoles(std::string_view text, const Scope& scope, Helpers& helpers);

// Neither empty, nor 0, nor "no".
bool isTrue(std::string_view value);
bool isNumber(std::string_view value);
double number(std::string_view value);
// Short decimal form, as it stands in an SVG.
std::string text(double value);

}  // namespace art
