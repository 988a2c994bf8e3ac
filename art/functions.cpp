#include "art/functions.h"

#include "art/expression.h"

#include <cmath>
#include <functional>
#include <map>
#include <sstream>

namespace art {

namespace {

using Arguments = std::vector<std::string>;

double sine(double degrees) { return std::sin(degrees * M_PI / 180); }
double cosine(double degrees) { return std::cos(degrees * M_PI / 180); }

// The same number for the same seed, between two bounds.
std::string random(const Arguments& arguments) {
    double wave = std::sin(number(arguments.at(0)) * 12.9898 + 4.1414) * 43758.5453;
    double from = number(arguments.at(1)), to = number(arguments.at(2));
    return text(from + (wave - std::floor(wave)) * (to - from));
}

// pick(2, 'a', 'b', 'c') is b; a number beyond them takes the last, one below them the first.
std::string pick(const Arguments& arguments) {
    auto place = std::size_t(std::max(1.0, number(arguments.at(0))));
    return arguments.at(std::min(place, arguments.size() - 1));
}

bool contains(const std::string& whole, const std::string& part) {
    return whole.find(part) != std::string::npos;
}

// match(text, 'part', 'value', ..., 'otherwise'): the value of the first part that the text holds.
std::string match(const Arguments& arguments) {
    for (std::size_t i = 1; i + 1 < arguments.size(); i += 2)
        if (contains(arguments[0], arguments[i])) return arguments[i + 1];
    return arguments.at(arguments.size() - 1);
}

// word('wolf e', 2) is e; nothing beyond the last.
std::string word(const Arguments& arguments) {
    std::istringstream words(arguments.at(0));
    std::string found;
    for (int left = int(number(arguments.at(1))); left > 0; left--)
        if (!(words >> found)) return "";
    return found;
}

// Path data of crossing slanted lines over a field: width, height, distance.
std::string lattice(const Arguments& arguments) {
    double width = number(arguments.at(0)), distance = number(arguments.at(2));
    const std::string& height = arguments.at(1);
    std::string path;
    for (double x = -number(height); x < width; x += distance) {
        path += "M" + text(x) + " 0 l" + height + " " + height;
        path += "M" + text(x) + " " + height + " l" + height + " -" + height;
    }
    return path;
}

const std::map<std::string, std::function<std::string(const Arguments&)>> functions = {
    {"sin", [](const Arguments& given) { return text(sine(number(given.at(0)))); }},
    {"cos", [](const Arguments& given) { return text(cosine(number(given.at(0)))); }},
    {"abs", [](const Arguments& given) { return text(std::abs(number(given.at(0)))); }},
    {"sqrt", [](const Arguments& given) { return text(std::sqrt(number(given.at(0)))); }},
    {"round", [](const Arguments& given) { return text(std::round(number(given.at(0)))); }},
    {"floor", [](const Arguments& given) { return text(std::floor(number(given.at(0)))); }},
    {"min", [](const Arguments& given) { return text(std::min(number(given.at(0)), number(given.at(1)))); }},
    {"max", [](const Arguments& given) { return text(std::max(number(given.at(0)), number(given.at(1)))); }},
    {"has",
     [](const Arguments& given) { return std::string(contains(given.at(0), given.at(1)) ? "1" : ""); }},
    {"random", random},
    {"pick", pick},
    {"match", match},
    {"word", word},
    {"lattice", lattice},
};

}  // namespace

std::optional<std::string> callFunction(const std::string& name, const Arguments& arguments) {
    auto found = functions.find(name);
    if (found == functions.end()) return std::nullopt;
    return found->second(arguments);
}

}  // namespace art
