// Words: a line of data/skills, taken apart: names, numbers and single signs, read one after the other.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

class Words {
public:
    // `place`, "weapons.skill:12", begins each fault. A "#" starts a comment.
    Words(std::string_view line, std::string place);

    bool atEnd() const { return next_ == words_.size(); }
    std::string_view peek() const { return atEnd() ? std::string_view() : words_[next_]; }
    bool atNumber() const;
    bool accept(std::string_view word);  // reads on only when it follows
    void expect(std::string_view word);
    std::string take(std::string_view what);  // the next word, whatever it is
    double takeNumber();
    [[noreturn]] void fail(const std::string& why) const;

private:
    std::vector<std::string> words_;
    std::size_t next_ = 0;
    std::string place_;
};
