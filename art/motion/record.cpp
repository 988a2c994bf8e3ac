/*
 * Builds JSON in one string, piece by piece; values and opening brackets first set the comma that
 * they need.
 */
#include "art/motion/record.h"

#include <charconv>
#include <cmath>

namespace art {

void Record::comma() {
    // No comma at the very start, after an opening bracket or between a name and its value.
    if (!json_.empty() && json_.back() != '{' && json_.back() != '[' && json_.back() != ':') json_ += ',';
}

Record& Record::open(char bracket) {
    comma();
    json_ += bracket;
    return *this;
}

Record& Record::close(char bracket) {
    json_ += bracket;
    return *this;
}

Record& Record::name(std::string_view name) {
    text(name);
    json_ += ':';
    return *this;
}

// Names of parts, files and clips hold no sign that JSON would want escaped.
Record& Record::text(std::string_view text) {
    comma();
    ((json_ += '"') += text) += '"';
    return *this;
}

Record& Record::number(double value) {
    comma();
    char digits[32];
    const double rounded = std::round(value * 1000) / 1000 + 0.0;  // never "-0"
    // The shortest digits that give the number: 2.0 becomes 2, and 1.23456 becomes 1.235.
    json_.append(digits, std::to_chars(digits, digits + sizeof digits, rounded).ptr);
    return *this;
}

}  // namespace art
