/*
 * Turns raw bytes into the broker's key texts, and hexadecimal digits into bytes and back. Both
 * key functions put a mark for the kind in front and call inLetters(), which adds the check sum
 * and has inSigns() write it all in letters.
 */
#include "engine/broker_keys.h"

#include <bit>
#include <cstdint>

namespace {

constexpr int seedMark = 18 << 3;

// The upper five bits make the first sign: 20 << 3 lets a user's key begin with U, letter 20
// counted from 0.
int markOf(KeyKind kind) {
    switch (kind) {
        case KeyKind::company:
            return 14 << 3;
        case KeyKind::account:
            return 0;
        default:
            return 20 << 3;
    }
}

std::uint16_t checkSum(std::string_view bytes) {
    std::uint16_t sum = 0;
    for (unsigned char byte : bytes) {
        sum = std::uint16_t(sum ^ (byte << 8));
        for (int bit = 0; bit < 8; bit++)
            sum = std::uint16_t(sum & 0x8000 ? (sum << 1) ^ 0x1021 : sum << 1);
    }
    return sum;
}

std::string inLetters(std::string bytes) {
    std::uint16_t sum = checkSum(bytes);
    // The sum covers the mark too and goes low byte first.
    bytes += char(sum & 255);
    bytes += char(sum >> 8);
    return inSigns(bytes, "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567");
}

int digitOf(char sign) {
    std::size_t place = std::string_view("0123456789abcdef").find(sign);
    return place == std::string_view::npos ? -1 : int(place);
}

}  // namespace

std::string publicKeyText(KeyKind kind, std::string_view bytes) {
    return inLetters(char(markOf(kind)) + std::string(bytes));
}

std::string seedText(KeyKind kind, std::string_view bytes) {
    int mark = markOf(kind);
    // The kind moves on by five bits to make room for the S: a user's 160 becomes the bytes 149
    // and 0, which read as SUA.
    std::string start = {char(seedMark | mark >> 5), char((mark & 31) << 3)};
    return inLetters(start + std::string(bytes));
}

std::string fromHex(std::string_view digits) {
    std::string bytes;
    if (digits.size() % 2) return "";
    for (std::size_t i = 0; i < digits.size(); i += 2) {
        int high = digitOf(digits[i]), low = digitOf(digits[i + 1]);
        if (high < 0 || low < 0) return "";
        bytes += char(high << 4 | low);
    }
    return bytes;
}

std::string toHex(std::string_view bytes) {
    std::string digits;
    for (unsigned char byte : bytes) {
        digits += "0123456789abcdef"[byte >> 4];
        digits += "0123456789abcdef"[byte & 15];
    }
    return digits;
}

std::string inSigns(std::string_view bytes, std::string_view alphabet) {
    const int width = std::countr_zero(alphabet.size());  // bits of a sign
    std::string text;
    unsigned waiting = 0;
    int bits = 0;
    for (unsigned char byte : bytes) {
        waiting = waiting << 8 | byte;
        for (bits += 8; bits >= width; bits -= width)
            text += alphabet[waiting >> (bits - width) & (alphabet.size() - 1)];
    }
    // Zeros fill up the last sign: 0xff in 32 signs gives 11111, then 111 as 11100, so "74".
    if (bits) text += alphabet[waiting << (width - bits) & (alphabet.size() - 1)];
    return text;
}
