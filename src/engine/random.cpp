/*
 * Draws numbers from two generators that live as long as the program, each with its own sequence,
 * and fetches bytes from the system, from which identities are made.
 */
#include "engine/random.h"

#include <sys/random.h>

int Random::between(int min, int max) {
    // Nothing is drawn here, so the generator's later numbers stay as they were.
    if (max <= min) return min;
    return std::uniform_int_distribution<int>(min, max)(engine_);
}

double Random::share() { return std::uniform_real_distribution<double>(0, 1)(engine_); }

Random& battleRandom() {
    static Random random;
    return random;
}

Random& showRandom() {
    static Random random;
    return random;
}

std::string secureBytes(std::size_t count) {
    std::string bytes(count, '\0');
    for (std::size_t done = 0; done < count;) {
        // May deliver fewer bytes than asked for, or -1 when interrupted; the loop then asks for
        // the rest.
        ssize_t got = getrandom(bytes.data() + done, count - done, 0);
        if (got > 0) done += std::size_t(got);
    }
    return bytes;
}

std::string newUuid() {
    std::string bytes = secureBytes(16);
    // The upper half of byte 6 becomes 4, the version, and byte 8 begins with the bits 10: 0xff
    // turns into 0x4f and 0xbf.
    bytes[6] = char((bytes[6] & 0x0f) | 0x40);
    bytes[8] = char((bytes[8] & 0x3f) | 0x80);
    std::string text;
    for (std::size_t i = 0; i < bytes.size(); i++) {
        if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
        char digits[3];
        // Without the cast a negative char would widen to ffffff.. and lose its own digits.
        std::snprintf(digits, sizeof digits, "%02x", unsigned(std::uint8_t(bytes[i])));
        text += digits;
    }
    return text;
}
