// Chance that is the same in every build: equal seeds give equal sounds.
#pragma once

#include <random>
#include <string_view>

namespace composing {

class Chance {
public:
    explicit Chance(unsigned seed) : engine_(seed * 2654435761u + 17) {}
    double between(double low, double high) {
        return low + (high - low) * engine_() / double(std::minstd_rand::max());
    }
    float noise() { return float(between(-1, 1)); }

private:
    std::minstd_rand engine_;
};

inline unsigned seedOf(std::string_view text) {
    unsigned seed = 2166136261u;
    for (char sign : text)
        seed = (seed ^ unsigned(sign)) * 16777619u;
    return seed;
}

}  // namespace composing
