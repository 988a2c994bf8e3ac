// The game's own words, and how it writes numbers and takes names.
#pragma once

#include <string>

// "gem" is "ジェイル", "money" is "銀貨"; any form but 0 gives the short word, "G" and "J". "attribute" takes
// the attribute's number as its form: 1 is "炎". "" for what is unknown.
std::string getWord(const std::string& key, int form = 0);

// 1234567 is "1,234,567"; halves are rounded up. `negative` stands before numbers below 0, or "()" around
// them.
std::string number_format(double number, int decimals = 0, const std::string& prefix = "",
                          const std::string& negative = "-");

// Whether a typed name is refused: it holds a blank.
bool ngWordCheck(const std::string& name);
