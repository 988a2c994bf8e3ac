/*
 * Turns raw key bytes into text: prefix, bytes and check sum, all in Base32. A public key gets one
 * prefix byte, a seed two.
 */
#include "engine/nats_keys.h"

#include "engine/encoding.h"

#include <cstdint>

namespace {

// The first five bits of a key become its first letter: O, A, U, and S for a seed.
constexpr int seedPrefix = 18 << 3;

int prefixOf(KeyKind kind) {
    switch (kind) {
        case KeyKind::natsOperator:
            return 14 << 3;
        case KeyKind::account:
            return 0;
        default:
            return 20 << 3;
    }
}

// CRC-16/XMODEM
std::uint16_t crc16(std::string_view bytes) {
    std::uint16_t crc = 0;
    for (unsigned char byte : bytes) {
        crc = std::uint16_t(crc ^ (byte << 8));
        for (int bit = 0; bit < 8; bit++)
            crc = std::uint16_t(crc & 0x8000 ? (crc << 1) ^ 0x1021 : crc << 1);
    }
    return crc;
}

std::string withCheck(std::string bytes) {
    std::uint16_t crc = crc16(bytes);
    // The low byte goes first.
    bytes += char(crc & 255);
    bytes += char(crc >> 8);
    return toBase32(bytes);
}

}  // namespace

std::string publicKeyText(KeyKind kind, std::string_view bytes) {
    return withCheck(char(prefixOf(kind)) + std::string(bytes));
}

std::string seedText(KeyKind kind, std::string_view bytes) {
    int prefix = prefixOf(kind);
    // The kind moves on by five bits and spans both bytes. For an operator, 112 gives 112 >> 5 = 3
    // and (112 & 31) << 3 = 128, so the bytes are 147 and 128.
    std::string start = {char(seedPrefix | prefix >> 5), char((prefix & 31) << 3)};
    return withCheck(start + std::string(bytes));
}
