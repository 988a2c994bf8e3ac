/*
 * Searches, encodes and cuts byte strings. The utf8 functions walk from character to character by
 * the lead byte that utf8charbytes reads; they do not check the bytes that follow.
 */
#include "shell/text_helpers.h"

// "a,b,c" splits at "," into 3 pieces, so 2 is returned.
int stringCount(std::string_view text, std::string_view pattern) {
    return int(split(text, pattern).size()) - 1;
}

std::string subString(std::string_view text, std::string_view open, std::string_view close,
                      std::size_t from) {
    std::size_t start = text.find(open, from);
    // The search for `close` begins behind `open`, so both may be the same sign: "|a|" gives "a".
    // A missing `open` leaves `end` at npos too, which the next line catches.
    std::size_t end = start == text.npos ? start : text.find(close, start + open.size());
    if (end == text.npos) return std::string(text);
    start += open.size();
    return std::string(text.substr(start, end - start));
}

std::string escape(std::string_view text) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string out;
    auto add = [&](char sign) {
        auto byte = std::uint8_t(sign);
        bool isPlain = byte < 128 && std::isalnum(byte);
        if (isPlain)
            out += sign;
        else if (sign == ' ')
            out += '+';
        else
            out += {'%', digits[byte / 16], digits[byte % 16]};
    };
    for (char sign : text) {
        // Line ends travel as a pair: "a\nb" becomes "a%0D%0Ab".
        if (sign == '\n') add('\r');
        add(sign);
    }
    return out;
}

namespace {

// An empty text passes, and `other` is left untouched when everything fits.
bool holdsOnly(std::string_view text, bool letters, char* other) {
    auto strange = std::ranges::find_if_not(text, [letters](char sign) {
        auto byte = std::uint8_t(sign);
        return byte < 128 && (std::isdigit(byte) || (letters && std::isalpha(byte)));
    });
    if (other && strange != text.end()) *other = *strange;
    return strange == text.end();
}

}  // namespace

// Only digits pass here; isHanAlpha lets letters through as well.
bool isHanAlphaNum(std::string_view text, char* other) { return holdsOnly(text, false, other); }

bool isHanAlpha(std::string_view text, char* other) { return holdsOnly(text, true, other); }

int utf8charbytes(std::string_view text, std::size_t position) {
    // Past the end a zero byte stands in, giving 1, so a walk still moves on.
    auto first = std::uint8_t(position < text.size() ? text[position] : 0);
    if (first >= 194 && first <= 223) return 2;
    if (first >= 224 && first <= 239) return 3;
    if (first >= 240 && first <= 244) return 4;
    return 1;
}

int utf8len(std::string_view text) {
    int length = 0;
    for (std::size_t at = 0; at < text.size(); at += std::size_t(utf8charbytes(text, at)))
        length++;
    return length;
}

// For "あいう" from 2 to -1, the length 3 turns -1 into 3; bytes 3 to 9 are cut out, which is "いう".
std::string utf8sub(std::string_view text, int first, int last) {
    auto fromStart = [length = utf8len(text)](int place) { return place < 0 ? length + place + 1 : place; };
    auto byteOf = [&](int characters) {
        std::size_t at = 0;
        for (int i = 0; i < characters && at < text.size(); i++)
            at += std::size_t(utf8charbytes(text, at));
        // A character broken off at the end would step past the text, and substr throws for such a
        // start.
        return std::min(at, text.size());
    };
    if (fromStart(last) < fromStart(first)) return "";
    std::size_t start = byteOf(fromStart(first) - 1);
    return std::string(text.substr(start, byteOf(fromStart(last)) - start));
}
