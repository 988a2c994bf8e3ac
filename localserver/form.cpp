/*
 * Takes a request body apart into its pairs and the device identity, with strict helpers for
 * percent codes and numbers that report bad input by their result instead of throwing.
 */
#include "localserver/form.h"

#include <charconv>

namespace localserver {

namespace {

const std::string nothing;

const std::string* find(const Form& form, std::string_view key) {
    // When a key is sent twice, the first pair counts.
    for (const auto& [name, value] : form.pairs)
        if (name == key) return &value;
    return nullptr;
}

}  // namespace

const std::string& Form::text(std::string_view key) const {
    const std::string* found = find(*this, key);
    return found ? *found : nothing;
}

int Form::whole(std::string_view key) const { return wholeNumber(text(key)); }

bool Form::has(std::string_view key) const { return find(*this, key) != nullptr; }

Form readForm(std::string_view body) {
    Form form;
    // The split comes before decoding, so an encoded "=" within the pairs does no harm:
    // "cmd%40buy%26no%407=abc" gives cmd → buy, no → 7 and the device abc. Without "=" the whole
    // body is pairs.
    std::size_t equals = body.find('=');
    if (equals != std::string_view::npos) form.device = decodePercent(body.substr(equals + 1));
    for (const std::string& pair : split(decodePercent(body.substr(0, equals)), '&')) {
        if (pair.empty()) continue;
        std::size_t at = pair.find('@');
        form.pairs.emplace_back(pair.substr(0, at), at == std::string::npos ? "" : pair.substr(at + 1));
    }
    return form;
}

std::string decodePercent(std::string_view text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); i++) {
        unsigned char byte = 0;
        const char* digits = text.data() + i + 1;
        // Both digits must be there and be hexadecimal; otherwise the "%" stays as it is, as in
        // "%4G".
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            out += char(byte);
            i += 2;
        } else {
            out += text[i] == '+' ? ' ' : text[i];
        }
    }
    return out;
}

std::size_t lettersIn(std::string_view text) {
    // Counts the bytes that begin a UTF-8 character: "★a" has four bytes but two letters.
    return std::size_t(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }));
}

int wholeNumber(std::string_view text) {
    int number = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    // from_chars would accept a minus sign, so "-0" has to be turned away here. A number too large
    // for an int is consumed to its end and shows only in the fault.
    bool digitsOnly = !text.empty() && text[0] != '-' && end == text.data() + text.size();
    return digitsOnly && fault == std::errc() ? number : -1;
}

}  // namespace localserver
