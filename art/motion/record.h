// The data records that the game reads are JSON, short and in the order in which they are made.
#pragma once

#include <cmath>
#include <nlohmann/json.hpp>

namespace art {

using Json = nlohmann::ordered_json;

// With three decimals at most, and none where there are none.
inline Json shortNumber(double value) {
    double rounded = std::round(value * 1000) / 1000;
    return rounded == std::floor(rounded) ? Json(std::int64_t(rounded)) : Json(rounded);
}

}  // namespace art
