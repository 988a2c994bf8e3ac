// A page is one of the readable text files that describe figures, motions, sounds and music: lines of words.
// Everything in them is read strictly, and faults are told as "home.score:12".
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace art {

struct Line {
    std::string place;  // "wolf.txt:12", for messages
    std::vector<std::string> words = {};
    bool isIndented = false;  // it belongs to the line above that begins at the margin

    const std::string& word(std::size_t index) const;
    double number(std::size_t index) const;
    double number(std::size_t index, double otherwise) const;
    std::string from(std::size_t index) const;  // the words from there on, with single spaces
    double toNumber(std::string_view text) const;
    std::vector<double> toNumbers(std::string_view text) const;  // "12,-3.5"
    [[noreturn]] void fail(const std::string& why) const;
};

// A word that begins with `remark` begins a remark, up to the line's end.
std::vector<Line> readPage(const std::filesystem::path& file, std::string_view remark = "#");
std::vector<Line> pageOf(std::string_view text, const std::string& name, std::string_view remark = "#");

// "lean=4": the name and what it is set to; without "=" the second is empty.
std::pair<std::string_view, std::string_view> setting(std::string_view word);

}  // namespace art
