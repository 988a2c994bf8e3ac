// The form in which the client sends a request: pairs of key and value, and who wishes it.
#pragma once

#include "engine/strings.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver {

struct Form {
    // In the order sent; the first one names the command.
    std::vector<std::pair<std::string, std::string>> pairs;
    std::string device;  // its identity
    std::string wish;    // its number; the same in all posts of the wish, "" when the client gave none

    // "" when the pair is missing.
    const std::string& text(std::string_view key) const;
    // -1 when the pair is missing or no whole number that fits.
    int whole(std::string_view key) const;
    bool has(std::string_view key) const;
};

// The body of a script request: the request string percent-encoded, "=", the device identity.
Form readForm(std::string_view body);
std::string decodePercent(std::string_view text);
std::size_t lettersIn(std::string_view text);
// -1 unless the text is digits only and fits.
int wholeNumber(std::string_view text);

}  // namespace localserver
