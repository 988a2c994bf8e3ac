// Random numbers from three sources that never mix: the battle's (seeded and recorded), the show's
// (decoration) and the system's (identities).
#pragma once

#include <cstdint>
#include <random>
#include <string>

class Random {
public:
    explicit Random(std::uint64_t seed = std::random_device()()) : engine_(seed) {}
    void seed(std::uint64_t seed) { engine_.seed(seed); }
    // A whole number, both ends included; `min` when `max` lies below it.
    int between(int min, int max);
    double share();  // 0 up to 1

private:
    std::mt19937_64 engine_;
};

Random& battleRandom();
Random& showRandom();
// From the system's generator.
std::string secureBytes(std::size_t count);
// Version 4: 3f0c1a52-...
std::string newUuid();

template <typename List>
void shuffle(List& list) {
    for (std::size_t i = list.size(); i > 1; i--)
        std::swap(list[i - 1], list[std::size_t(showRandom().between(0, int(i) - 1))]);
}
