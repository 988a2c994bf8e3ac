/*
 * A recursive descent reader for the numbers in rows: sum calls product, product calls operand,
 * and operand returns to sum for brackets. Each step gives a closure, so the text is read once and
 * the result follows the stats of each cast.
 */
#include "battle/skills/formula.h"

namespace {

class FormulaReader {
public:
    FormulaReader(Words& words, Slot slot) : words_(words), slot_(slot) {}

    Formula sum() {
        // Works from the left, so 10 - 3 - 2 is 5. The next product is read while the closure is
        // made, and the closure keeps the old left by value, so assigning to left doesn't make it
        // call itself.
        Formula left = product();
        while (true) {
            if (words_.accept("+")) {
                left = [left, right = product()](const Cast& cast) { return left(cast) + right(cast); };
            } else if (words_.accept("-")) {
                left = [left, right = product()](const Cast& cast) { return left(cast) - right(cast); };
            } else {
                return left;
            }
        }
    }

private:
    // Binds tighter than sum: 2 + 3 * 4 is 14.
    Formula product() {
        Formula left = operand();
        while (words_.accept("*"))
            left = [left, right = operand()](const Cast& cast) { return left(cast) * right(cast); };
        return left;
    }

    Formula operand() {
        // A sign may open any operand, which lets a row say "def - lv" with "- lv" as the whole
        // formula.
        if (words_.accept("+")) return operand();
        if (words_.accept("-")) return [value = operand()](const Cast& cast) { return -value(cast); };
        if (words_.atNumber()) return [value = words_.takeNumber()](const Cast&) { return value; };
        if (words_.accept("(")) {
            Formula inner = sum();
            words_.expect(")");
            return inner;
        }
        std::string name = words_.take("a value");
        // The bracket decides between function and value, and is already taken when function
        // starts.
        return words_.accept("(") ? function(name) : value(name);
    }

    Formula function(const std::string& name) {
        Formula first = sum();
        if (name == "whole") {
            words_.expect(")");
            // Rounds down, also below zero: -1.5 becomes -2.
            return [first](const Cast& cast) { return std::floor(first(cast)); };
        }
        words_.expect(",");
        Formula second = sum();
        words_.expect(")");
        if (name == "max") return [=](const Cast& cast) { return std::max(first(cast), second(cast)); };
        if (name == "random")
            return [=](const Cast& cast) -> double {
                // Both limits lose their fractions first, so 1.9 counts as 1. Each evaluation
                // draws again.
                return cast.scene.random(int(first(cast)), int(second(cast)));
            };
        words_.fail("\"" + name + "\" can't be worked out");
    }

    Formula value(const std::string& name) {
        if (auto stat = statNamed(name)) return [stat](const Cast& cast) { return cast.stat(*stat); };
        if (name == "lv") return [](const Cast& cast) -> double { return cast.actor.sheet.lv; };
        if (name == "number") return [](const Cast& cast) -> double { return cast.number; };
        if (name == "theirDef")
            return [](const Cast& cast) {
                // Known just for a shot that has arrived; a strike works with 0.
                return cast.struck ? cast.scene.getCharaParams(*cast.struck, Stat::def) : 0;
            };
        if (name == "special1") return [](const Cast& cast) { return cast.actor.sheet.skills[0].power[0]; };
        // A basic attack has no skill entry, so these names fail at reading instead of reaching
        // past the list. "special1" stays open to it, as it names the special directly.
        if (slot_ != Slot::attack) {
            if (name == "level") return [](const Cast& cast) -> double { return cast.skill().lv; };
            // power1 to power4 are the indices 0 to 3.
            if (name.size() == 6 && name.starts_with("power") && name[5] >= '1' && name[5] <= '4')
                return [i = std::size_t(name[5] - '1')](const Cast& cast) { return cast.skill().power[i]; };
        }
        words_.fail("nobody knows \"" + name + "\"");
    }

    Words& words_;
    Slot slot_;
};

}  // namespace

// Stops at the first word that can't continue the sum and leaves it to the caller: in "lv * 2 for
// 10" that is "for".
Formula readFormula(Words& words, Slot slot) { return FormulaReader(words, slot).sum(); }
