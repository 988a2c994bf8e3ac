// The readable files that figures and their motions are written in: lines of words, "//" begins a remark. A
// line that begins at the margin opens something, those below it that are indented belong to it.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace art {

struct Line {
    std::string place;  // "wolf.txt:12", for messages
    bool isIndented = false;
    std::vector<std::string> words = {};

    const std::string& word(std::size_t index) const;
    double number(std::size_t index) const;
    double toNumber(std::string_view text) const;
    std::vector<double> toNumbers(std::string_view text) const;  // "12,-3.5"
    [[noreturn]] void fail(const std::string& why) const;
};

std::vector<Line> readLines(const std::filesystem::path& file);
std::vector<Line> readLines(std::string_view text, const std::string& name);

// "lean=4": the name and what it is set to; without "=" the second is empty.
std::pair<std::string_view, std::string_view> setting(std::string_view word);

}  // namespace art
