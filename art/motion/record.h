// Writes the data records that the game reads: JSON, short, one line.
#pragma once

#include <string>
#include <string_view>

namespace art {

class Record {
public:
    Record& open(char bracket);
    Record& close(char bracket);
    Record& name(std::string_view name);
    Record& text(std::string_view text);
    Record& number(double value);  // with three decimals at most

    std::string done() { return std::move(json_) + "\n"; }

private:
    void comma();

    std::string json_;
};

}  // namespace art
