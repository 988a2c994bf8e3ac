/*
 * Splits text into lines of words that remember their place, and reads numbers and curves from
 * them. Errors end in Line::fail(), which throws with the file's name and the row, so whoever
 * calls it needn't handle a bad value further. A curve is a list of points that is never empty
 * once built, which its other methods rely on.
 */
#include "art/sound/composing/page.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace composing {

namespace {

double numberIn(const Line& line, const std::string& word) {
    double value = 0;
    // from_chars takes a minus but no plus, so a plus is skipped here.
    const char* begin = word.data() + (word.starts_with('+') ? 1 : 0);
    const char* end = word.data() + word.size();
    const auto [stop, error] = std::from_chars(begin, end, value);
    // The number has to fill the whole word: "3x" fails instead of giving 3.
    if (error != std::errc() || stop != end) line.fail("\"" + word + "\" is no number");
    return value;
}

}  // namespace

const std::string& Line::word(std::size_t index) const {
    // The message needs at least one word, which holds for the lines of readPage() because it
    // drops empty ones.
    if (index >= words.size()) fail("a word is missing after \"" + words.back() + "\"");
    return words[index];
}

double Line::number(std::size_t index) const { return numberIn(*this, word(index)); }

double Line::number(std::size_t index, double otherwise) const {
    // The fallback is for a missing word only; one that is there but is no number still fails.
    return index < words.size() ? number(index) : otherwise;
}

std::string Line::from(std::size_t index) const {
    std::string text;
    for (std::size_t i = index; i < words.size(); ++i)
        text += (i > index ? " " : "") + words[i];
    return text;
}

void Line::fail(const std::string& why) const { throw std::runtime_error(place + ": " + why); }

std::vector<Line> readPage(const std::filesystem::path& file) {
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error("cannot read " + file.string());
    std::stringstream text;
    text << stream.rdbuf();
    return readPage(text.str(), file.filename().string());
}

std::vector<Line> readPage(std::string_view text, const std::string& name) {
    std::vector<Line> page;
    std::istringstream stream{std::string(text)};
    std::string row;
    // Blank rows and comments count too, so the number is the one an editor shows.
    for (int number = 1; std::getline(stream, row); ++number) {
        Line line{name + ":" + std::to_string(number), {}};
        std::istringstream words(row);
        // Only a "#" at the start of a word begins a comment, so "F#" stays whole.
        for (std::string word; words >> word && !word.starts_with('#');)
            line.words.push_back(word);
        if (!line.words.empty()) page.push_back(std::move(line));
    }
    return page;
}

Curve::Curve(const Line& line, std::size_t firstWord) {
    for (std::size_t i = firstWord; i < line.words.size(); ++i) {
        const auto parts = split(line.words[i], ':');
        if (parts.size() == 1) {
            points_.emplace_back(0, numberIn(line, parts[0]));
        } else {
            points_.emplace_back(numberIn(line, parts[0]), numberIn(line, parts[1]));
        }
    }
    if (points_.empty()) line.fail("a value is missing");
}

// Before the first point and after the last one the nearest value holds. With "0:880 0.2:440",
// time 0.1 is half way and gives 660.
double Curve::at(double time) const {
    const auto next = std::find_if(points_.begin(), points_.end(), [&](auto& p) { return p.first > time; });
    if (next == points_.begin()) return next->second;
    const auto last = std::prev(next);
    if (next == points_.end()) return last->second;
    // `last` is not later than `time` and `next` is, so the divisor is above zero even if two
    // points share a moment.
    const double share = (time - last->first) / (next->first - last->first);
    return last->second + share * (next->second - last->second);
}

double Curve::highest() const {
    // Straight lines peak at their ends, so looking at the points is enough.
    return std::max_element(points_.begin(), points_.end(),
                            [](auto& a, auto& b) { return a.second < b.second; })
        ->second;
}

}  // namespace composing
