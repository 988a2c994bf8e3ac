// ImprovementSheet: what the server says about a material in its slot, and the sums of its improvement.
#pragma once

#include "engine/value.h"

#include <string>
#include <vector>

struct ImprovementSheet {
    int material = 0, lv = 0;
    double exp = 0;
    std::vector<double> lvexp = {};  // what each level asks for
    double statusup = 0;             // percent of its own values that each level adds
    double usegem = 0, usegold = 0;
    Value gradeExp = {};

    static ImprovementSheet of(const Value& reply);
    bool isAtTop() const { return usegem <= 0; }
    double expOf(const Value& item) const;

    struct Reached {
        int gained = 0;   // levels
        double rest = 0;  // towards the next one
    };
    Reached with(double exp) const;
    // What that many levels add to one of the piece's values.
    double gain(const Value& material, const std::string& key, int levels) const;
};
