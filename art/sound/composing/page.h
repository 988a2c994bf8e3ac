// A page is one of the readable text files that describe a sound, a score or a voice: lines of words.
// A word that begins with "#" starts a comment. Everything here is read through it.
#pragma once

#include "engine/strings.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace composing {

struct Line {
    std::string place;  // "home.score:12", for messages
    std::vector<std::string> words;

    const std::string& word(std::size_t index) const;
    double number(std::size_t index) const;
    double number(std::size_t index, double otherwise) const;
    std::string from(std::size_t index) const;  // the words from there on, with single spaces
    [[noreturn]] void fail(const std::string& why) const;
};

std::vector<Line> readPage(const std::filesystem::path& file);
std::vector<Line> readPage(std::string_view text, const std::string& name);

// "0:880 0.2:440": values at moments, with straight lines between them. A single number stands for all time.
class Curve {
public:
    Curve(double value = 0) : points_{{0, value}} {}
    Curve(const Line& line, std::size_t firstWord);
    double at(double time) const;
    double end() const { return points_.back().first; }
    double highest() const;

private:
    std::vector<std::pair<double, double>> points_;
};

}  // namespace composing
