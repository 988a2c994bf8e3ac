/*
 * Reads a value that may change over time from the words of a line, and finds it for a given time
 * on straight lines between the points.
 */
#include "art/sound/composing/curve.h"

#include <algorithm>

namespace composing {

Curve::Curve(const Line& line, std::size_t firstWord) {
    for (std::size_t i = firstWord; i < line.words.size(); i++) {
        auto parts = split(line.words[i], ':');
        if (parts.size() == 1) {
            // A number without a time stands at 0, and alone it holds throughout.
            points_.emplace_back(0, line.toNumber(parts[0]));
        } else {
            points_.emplace_back(line.toNumber(parts[0]), line.toNumber(parts[1]));
        }
    }
    if (points_.empty()) line.fail("a value is missing");
}

double Curve::at(double time) const {
    // Outside the points the nearest one holds; between 0:1 and 4:3, time 1 gives 1.5.
    auto next = std::find_if(points_.begin(), points_.end(), [&](auto& p) { return p.first > time; });
    if (next == points_.begin()) return next->second;
    auto last = std::prev(next);
    if (next == points_.end()) return last->second;
    double share = (time - last->first) / (next->first - last->first);
    return last->second + share * (next->second - last->second);
}

double Curve::highest() const {
    return std::max_element(points_.begin(), points_.end(),
                            [](auto& a, auto& b) { return a.second < b.second; })
        ->second;
}

}  // namespace composing
