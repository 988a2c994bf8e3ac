/*
 * Reads the server's reply about a material in its slot and does the sums on it: what an item is
 * worth, which level that reaches, and what the levels add.
 */
#include "equip/improvement_sheet.h"

#include <algorithm>
#include <cmath>

ImprovementSheet ImprovementSheet::of(const Value& reply) {
    ImprovementSheet sheet = {.material = reply["slotno"].whole(),
                              .lv = reply["slotlv"].whole(),
                              .exp = reply["slotexp"].num(0),
                              .statusup = reply["statusup"].num(0),
                              .usegem = reply["usegem"].num(0),
                              .usegold = reply["usegold"].num(0),
                              .gradeExp = reply["grade"]};
    for (const Value& needed : reply["lvexp"].items())
        sheet.lvexp.push_back(needed.num(0));
    return sheet;
}

double ImprovementSheet::expOf(const Value& item) const {
    // The item's own value goes first; without one its grade decides.
    double own = item["value"].num(0);
    return own > 0 ? own : gradeExp[item["grade"].text("")].num(0);
}

ImprovementSheet::Reached ImprovementSheet::with(double more) const {
    Reached reached = {.rest = exp + more};
    for (auto level = std::size_t(std::max(lv, 0)); level < lvexp.size() && reached.rest >= lvexp[level];
         level++) {
        reached.rest -= lvexp[level];
        reached.gained++;
    }
    return reached;
}

double ImprovementSheet::gain(const Value& item, const std::string& key, int levels) const {
    // Rounds up for one level before multiplying: 25 at 5 percent is 1.25, so 2 a level and 6 for
    // three.
    return std::ceil(item[key].num(0) * (statusup * 0.01)) * levels;
}
