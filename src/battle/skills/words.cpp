/*
 * Cuts a line into words at once and then hands them out through a position that only moves
 * forward; faults are thrown as std::runtime_error with the place in front.
 */
#include "battle/skills/words.h"

#include <charconv>

namespace {

constexpr std::string_view signs = ",:()+-*";

// The length of the word at the line's beginning.
std::size_t wordLength(std::string_view line) {
    // Expects a line that is not empty. Thus "range*2" gives "range", "*" and "2".
    if (signs.find(line[0]) != signs.npos) return 1;
    return std::min(line.find_first_of(" ,:()+-*#"), line.size());
}

}  // namespace

Words::Words(std::string_view line, std::string place) : place_(std::move(place)) {
    while (true) {
        // A rest of blanks gives npos, which is cut to the size and empties the line.
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        if (line.empty() || line[0] == '#') return;
        std::size_t length = wordLength(line);
        words_.emplace_back(line.substr(0, length));
        line.remove_prefix(length);
    }
}

// A minus is a word of its own, so "-5" is not at a number until the sign is read.
bool Words::atNumber() const { return !atEnd() && std::isdigit(static_cast<unsigned char>(peek()[0])); }

bool Words::accept(std::string_view word) {
    if (peek() != word) return false;
    ++next_;
    return true;
}

void Words::expect(std::string_view word) {
    if (!accept(word)) fail("\"" + std::string(word) + "\" is missing");
}

std::string Words::take(std::string_view what) {
    if (atEnd()) fail(std::string(what) + " is missing");
    return words_[next_++];
}

double Words::takeNumber() {
    std::string word = take("a number");
    double number = 0;
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    // The whole word must be used up: "12ms" fails although it begins with 12.
    if (error != std::errc() || end != word.data() + word.size()) fail("\"" + word + "\" is no number");
    return number;
}

void Words::fail(const std::string& why) const { throw std::runtime_error(place_ + ": " + why); }
