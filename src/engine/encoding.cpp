/*
 * Turns bytes into hex, Base32 or URL-style Base64 text, and reads hex and standard Base64 back.
 * The three writers share one bit-packing loop and differ just in the alphabet they pass. The
 * readers stand alone and report no errors beyond what their result shows.
 */
#include "engine/encoding.h"

#include <array>
#include <bit>
#include <cstdint>

namespace {

// Each digit stands for as many bits as its alphabet needs.
std::string encode(std::string_view bytes, std::string_view alphabet) {
    // Works for alphabets whose size is a power of two: 16 gives 4 bits a digit, 32 gives 5, 64
    // gives 6.
    const int width = std::countr_zero(alphabet.size());
    std::string text;
    unsigned waiting = 0;
    int bits = 0;
    for (unsigned char byte : bytes) {
        // Old bits run out at the top of the unsigned value harmlessly, as the mask below picks
        // just the newest ones.
        waiting = waiting << 8 | byte;
        for (bits += 8; bits >= width; bits -= width)
            text += alphabet[waiting >> (bits - width) & (alphabet.size() - 1)];
    }
    // Left-over bits are filled up with zeros on the right, and no "=" follows: the byte 0x4D
    // becomes "TQ" in Base64.
    if (bits) text += alphabet[waiting << (width - bits) & (alphabet.size() - 1)];
    return text;
}

int hexDigit(char letter) {
    std::size_t place = std::string_view("0123456789abcdef").find(letter);
    return place == std::string_view::npos ? -1 : int(place);
}

}  // namespace

std::string toHex(std::string_view bytes) { return encode(bytes, "0123456789abcdef"); }

// Takes lower-case digits only. An odd length or a foreign character gives "", the same as empty
// input.
std::string fromHex(std::string_view digits) {
    std::string bytes;
    if (digits.size() % 2) return "";
    for (std::size_t i = 0; i < digits.size(); i += 2) {
        int high = hexDigit(digits[i]), low = hexDigit(digits[i + 1]);
        if (high < 0 || low < 0) return "";
        bytes += char(high << 4 | low);
    }
    return bytes;
}

std::string toBase32(std::string_view bytes) { return encode(bytes, "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567"); }

std::string toBase64Url(std::string_view bytes) {
    return encode(bytes, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_");
}

std::string fromBase64(std::string_view text) {
    constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    // Built once, at the first call. Characters outside the alphabet, "=" among them, count as 0.
    static const auto values = [&] {
        std::array<std::uint8_t, 256> all = {};
        for (std::size_t i = 0; i < alphabet.size(); i++)
            all[std::uint8_t(alphabet[i])] = std::uint8_t(i);
        return all;
    }();
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    // Goes by whole groups of four; an incomplete last group is dropped.
    for (std::size_t i = 0; i + 4 <= text.size(); i += 4) {
        std::uint32_t three = 0;
        for (char digit : text.substr(i, 4))
            three = three << 6 | values[std::uint8_t(digit)];
        for (int shift : {16, 8, 0})
            bytes += char(three >> shift);
    }
    if (text.ends_with("==")) bytes.pop_back();
    if (text.ends_with("=")) bytes.pop_back();
    return bytes;
}
