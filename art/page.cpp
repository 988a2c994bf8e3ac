/*
 * Cuts text into lines of words and reads words as numbers for the callers. readPage loads a file
 * and hands it to pageOf, which gives each line its place; the methods of Line then report faults
 * through fail, which throws with that place in front.
 */
#include "art/page.h"

#include <charconv>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace art {

// The message quotes the last word, so the line must have one; pageOf drops lines without words.
const std::string& Line::word(std::size_t index) const {
    if (index >= words.size()) fail("a word is missing after \"" + words.back() + "\"");
    return words[index];
}

double Line::number(std::size_t index) const { return toNumber(word(index)); }

// The fallback serves only for an absent word; a malformed one still fails.
double Line::number(std::size_t index, double otherwise) const {
    return index < words.size() ? number(index) : otherwise;
}

std::string Line::from(std::size_t index) const {
    std::string text;
    for (std::size_t i = index; i < words.size(); i++)
        text += (i > index ? " " : "") + words[i];
    return text;
}

double Line::toNumber(std::string_view text) const {
    double value = 0;
    // std::from_chars takes no leading plus, so it is skipped here.
    const char* begin = text.data() + (text.starts_with('+') ? 1 : 0);
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(begin, end, value);
    // Text left over is a fault too: "12px" stops at "p" and fails, as does empty text.
    if (error != std::errc() || stop != end) fail("\"" + std::string(text) + "\" is no number");
    return value;
}

std::vector<double> Line::toNumbers(std::string_view text) const {
    std::vector<double> numbers;
    // With <=, the empty piece after a closing comma is still read, so "12," fails instead of
    // passing as one number.
    for (std::size_t start = 0; start <= text.size();) {
        std::size_t end = std::min(text.find(',', start), text.size());
        numbers.push_back(toNumber(text.substr(start, end - start)));
        start = end + 1;
    }
    return numbers;
}

void Line::fail(const std::string& why) const { throw std::runtime_error(place + ": " + why); }

std::vector<Line> readPage(const std::filesystem::path& file, std::string_view remark) {
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error("cannot read " + file.string());
    std::stringstream text;
    text << stream.rdbuf();
    return pageOf(text.str(), file.filename().string(), remark);
}

std::vector<Line> pageOf(std::string_view text, const std::string& name, std::string_view remark) {
    std::vector<Line> page;
    std::istringstream stream{std::string(text)};
    std::string row;
    for (int number = 1; std::getline(stream, row); number++) {
        Line line{name + ":" + std::to_string(number), {}, row.starts_with(' ')};
        std::istringstream words(row);
        // A remark must begin a word: "a #b" ends after "a", but "a#b" stays one word.
        for (std::string word; words >> word && !word.starts_with(remark);)
            line.words.push_back(word);
        if (!line.words.empty()) page.push_back(std::move(line));
    }
    return page;
}

// Splits at the first sign, so "a=b=c" gives "a" and "b=c". Both are views into the word and must
// not outlive its text.
std::pair<std::string_view, std::string_view> setting(std::string_view word) {
    std::size_t sign = word.find('=');
    if (sign == std::string_view::npos) return {word, {}};
    return {word.substr(0, sign), word.substr(sign + 1)};
}

}  // namespace art
