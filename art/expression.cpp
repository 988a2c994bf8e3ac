/*
 * Fills the {{...}} holes of a text by evaluating the expression in each. fillHoles cuts out the
 * holes and hands them to evaluate, which runs a Reader over one expression and adds that
 * expression to the message of any error. The Reader builds no tree: each method consumes its part
 * from the front of rest_ and returns the finished value, calling the method of the next tighter
 * binding for its operands. Values travel between the methods as texts, so number and text convert
 * at every arithmetic step.
 */
#include "art/expression.h"

#include <charconv>
#include <cmath>
#include <stdexcept>

namespace art {

namespace {

bool isNameSign(char sign) { return std::isalnum(static_cast<unsigned char>(sign)) || sign == '_'; }

// Recursive descent, from the loosest binding (a ? b : c) to single values.
class Reader {
public:
    Reader(std::string_view source, const Scope& scope, Helpers& helpers)
        : rest_(source), scope_(scope), helpers_(helpers) {}

    std::string whole() {
        std::string value = choice();
        skipBlanks();
        if (!rest_.empty()) throw std::runtime_error("cannot read \"" + std::string(rest_) + "\"");
        return value;
    }

private:
    // Reading and computing are one step, so both branches are evaluated and only then is one
    // chosen: an unknown name in the branch not taken still throws. Calling choice again for the
    // last branch lets a ? b : c ? d : e nest to the right.
    std::string choice() {
        std::string condition = either();
        if (!take("?")) return condition;
        std::string yes = choice();
        expect(":");
        std::string no = choice();
        return isTrue(condition) ? yes : no;
    }

    std::string either() {
        std::string left = both();
        while (takeWord("or")) {
            std::string right = both();
            // The result is the operand itself, not a flag: with an empty name, name or 'none'
            // gives none. The right side is read in any case, since it must be consumed.
            if (!isTrue(left)) left = right;
        }
        return left;
    }

    std::string both() {
        std::string left = comparison();
        while (takeWord("and")) {
            std::string right = comparison();
            if (isTrue(left)) left = right;
        }
        return left;
    }

    // Equality compares the texts, so 1.0 == 1 is false, while the orderings compare numbers and
    // throw for anything else. The signs >= and <= must be tried before > and <, which would
    // otherwise take the first character and leave the = behind. Only one comparison is read; a <
    // b < c needs brackets.
    std::string comparison() {
        std::string left = sum();
        if (take("==")) return flag(left == sum());
        if (take("!=")) return flag(left != sum());
        if (take(">=")) return flag(number(left) >= number(sum()));
        if (take("<=")) return flag(number(left) <= number(sum()));
        if (take(">")) return flag(number(left) > number(sum()));
        if (take("<")) return flag(number(left) < number(sum()));
        return left;
    }

    std::string sum() {
        std::string left = product();
        while (true) {
            if (take("+")) {
                std::string right = product();
                // Goes from left to right: 1 + 2 + 'px' is 3px, but 'n' + 1 + 2 is n12, because
                // the left side is no number after the first step.
                left = isNumber(left) && isNumber(right) ? text(number(left) + number(right)) : left + right;
            } else if (take("-")) {
                left = text(number(left) - number(product()));
            } else {
                return left;
            }
        }
    }

    std::string product() {
        std::string left = factor();
        while (true) {
            if (take("*")) {
                left = text(number(left) * number(factor()));
            } else if (take("/")) {
                left = text(number(left) / number(factor()));
            } else if (take("%")) {
                left = text(std::fmod(number(left), number(factor())));
            } else {
                return left;
            }
        }
    }

    std::string factor() {
        // A sign or a not covers just the next factor, so not a == b is read as (not a) == b.
        // Tones bind tighter still.
        if (take("-")) return text(-number(factor()));
        if (takeWord("not")) return flag(!isTrue(factor()));
        std::string value = single();
        while (take("."))
            value = helpers_.tone(value, name());
        return value;
    }

    std::string single() {
        skipBlanks();
        if (take("(")) {
            std::string value = choice();
            expect(")");
            return value;
        }
        if (take("'")) {
            std::size_t end = rest_.find('\'');
            if (end == std::string_view::npos) throw std::runtime_error("a text without its closing '");
            std::string value(rest_.substr(0, end));
            rest_.remove_prefix(end + 1);
            return value;
        }
        if (!rest_.empty() && (std::isdigit(static_cast<unsigned char>(rest_[0])) || rest_[0] == '.')) {
            // Takes any run of digits and dots unchecked; 1.2.3 fails only once number has to read
            // it.
            std::size_t length = std::min(rest_.find_first_not_of("0123456789."), rest_.size());
            std::string value(rest_.substr(0, length));
            rest_.remove_prefix(length);
            return value;
        }
        std::string word = name();
        // The bracket is looked for before the scope, so a function and a parameter may share a
        // name. A parameter in turn hides a colour of the same name.
        if (take("(")) return call(word);
        if (auto found = scope_.find(word); found != scope_.end()) return found->second;
        if (helpers_.knowsColour(word)) return word;
        throw std::runtime_error("nothing is called \"" + word + "\"");
    }

    std::string call(const std::string& function) {
        std::vector<std::string> arguments;
        if (!take(")")) {
            do {
                arguments.push_back(choice());
            } while (take(","));
            expect(")");
        }
        return helpers_.call(function, arguments);
    }

    std::string name() {
        skipBlanks();
        std::size_t length = 0;
        while (length < rest_.size() && isNameSign(rest_[length]))
            length++;
        if (length == 0) throw std::runtime_error("a value is missing before \"" + std::string(rest_) + "\"");
        std::string word(rest_.substr(0, length));
        rest_.remove_prefix(length);
        return word;
    }

    bool take(std::string_view sign) {
        skipBlanks();
        if (!rest_.starts_with(sign)) return false;
        rest_.remove_prefix(sign.size());
        return true;
    }

    bool takeWord(std::string_view word) {
        skipBlanks();
        if (!rest_.starts_with(word)) return false;
        // Keeps "or" from being taken out of a longer name such as "order".
        if (rest_.size() > word.size() && isNameSign(rest_[word.size()])) return false;
        rest_.remove_prefix(word.size());
        return true;
    }

    void expect(std::string_view sign) {
        if (!take(sign)) throw std::runtime_error("\"" + std::string(sign) + "\" is missing");
    }

    void skipBlanks() {
        while (!rest_.empty() && std::isspace(static_cast<unsigned char>(rest_[0])))
            rest_.remove_prefix(1);
    }

    static std::string flag(bool value) { return value ? "1" : ""; }

    // What is still unread. It views the caller's text, which must outlive the Reader.
    std::string_view rest_;
    const Scope& scope_;
    Helpers& helpers_;
};

}  // namespace

std::string evaluate(std::string_view expression, const Scope& scope, Helpers& helpers) {
    try {
        return Reader(expression, scope, helpers).whole();
    } catch (const std::out_of_range&) {
        throw std::runtime_error("{{" + std::string(expression) + "}}: something is missing in brackets");
    } catch (const std::runtime_error& error) {
        throw std::runtime_error("{{" + std::string(expression) + "}}: " + error.what());
    }
}

std::string fillHoles(std::string_view source, const Scope& scope, Helpers& helpers) {
    std::string filled;
    while (true) {
        std::size_t start = source.find("{{");
        filled += source.substr(0, start);
        if (start == std::string_view::npos) return filled;
        std::size_t end = source.find("}}", start);
        if (end == std::string_view::npos) throw std::runtime_error("a hole without its closing }}");
        filled += evaluate(source.substr(start + 2, end - start - 2), scope, helpers);
        // Goes on behind the hole, so braces in a filled-in value are not evaluated again. For
        // "x={{1 + 2}}px", start is 2 and end 9: the five characters "1 + 2" give 3, "px" remains,
        // and the result is "x=3px".
        source.remove_prefix(end + 2);
    }
}

// Looks at the text, not at the number: "0.0" is true. A computed zero is false, because text
// writes it as "0".
bool isTrue(std::string_view value) { return !value.empty() && value != "0" && value != "no"; }

bool isNumber(std::string_view value) {
    double parsed = 0;
    auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), parsed);
    // The whole text must be used up: "12px" and " 5" are no numbers, nor is an empty text.
    return error == std::errc() && end == value.data() + value.size();
}

double number(std::string_view value) {
    double parsed = 0;
    auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), parsed);
    if (error != std::errc() || end != value.data() + value.size()) {
        throw std::runtime_error("\"" + std::string(value) + "\" is no number");
    }
    return parsed;
}

std::string text(double value) {
    char digits[32];
    auto [end, error] = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed, 4);
    if (error != std::errc()) throw std::runtime_error("a number is too large");
    // The four decimals guarantee a point at which this stops: 100 goes from "100.0000" by way of
    // "100." to "100", and 0.5 ends as "0.5". Intermediate results are rounded here too, so 1 / 3
    // * 3 is 0.9999.
    while (end[-1] == '0')
        --end;
    if (end[-1] == '.') --end;
    std::string result(digits, end);
    // A tiny negative number such as -0.00001 is rounded to "-0.0000" and would be left as "-0",
    // which isTrue takes for true.
    return result == "-0" ? "0" : result;
}

}  // namespace art
