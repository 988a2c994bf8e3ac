// Values that change with time, as the pages of sounds and scores write them.
#pragma once

#include "art/page.h"
#include "engine/strings.h"

#include <utility>
#include <vector>

namespace composing {

using art::Line, art::pageOf, art::readPage;

// "0:880 0.2:440": values at moments, with straight lines between them. A single number stands for all time.
class Curve {
public:
    Curve(double value = 0) : points_{{0, value}} {}
    Curve(const Line& line, std::size_t firstWord);
    double at(double time) const;
    double end() const { return points_.back().first; }
    double highest() const;

private:
    std::vector<std::pair<double, double>> points_;
};

}  // namespace composing
